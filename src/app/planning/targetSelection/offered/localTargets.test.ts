/*
 * Checks how targets are filtered, sorted, paged and turned into filter options without a server.
 * Four small targets are shared by the tests, and expected results are written as their joined
 * ids, so '14' means targets 1 and 4 in that order.
 */
import { describe, expect, it } from 'vitest';
import { WITHOUT_VALUE } from '../../../core/grid/filters/filterDefinitions';
import { toPortalWords } from '../../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../../core/vocabulary/vocabulary';
import { buildTargetFilters } from '../selectionFilters';
import { targetWith } from '../testTargets';
import { collectTargetFilterOptions, filterTargets, getTargetPage, sortTargets } from './localTargets';

const ana = { usuario_id: 'ana', papel: 'PRINCIPAL', nome: 'Ana', codigo_identificacao: '7' } as const;
/**
 * The differences matter: two spellings of one city, codes whose text and number order differ, one
 * inactive target, and one without a city.
 */
const targets = [
  targetWith({ id: '1', codigo_externo: 'LJ-10', cidade: 'São Paulo', estado: 'SP', responsaveis: [ana] }),
  targetWith({ id: '2', codigo_externo: 'LJ-2', cidade: 'sao paulo', estado: 'PE' }),
  targetWith({ id: '3', nome: 'Depósito', cidade: 'Bauru', estado: 'SP', ativo: false }),
  targetWith({ id: '4', nome: 'Quiosque', classificacoes: [{ id: 'k', nome: 'Quiosques', cor: '' }] }),
];
const filters = buildTargetFilters(toPortalWords(DEFAULT_VOCABULARY), 'MANUAL_EXECUTION');
const idsOf = (found: { id: string }[]) => found.map(({ id }) => id).join('');

describe('filtering targets', () => {
  // Each row holds a name, the filter values, the search text and the expected ids. City filters
  // ignore case but not accents, so 'são paulo' finds target 1 and not 2, while the text search
  // ignores both.
  it.each<[string, Record<string, string[]>, string, string]>([
    ['empty filters', { status: [], cidades: [] }, ' ', '1234'],
    ['status', { status: ['true'] }, '', '124'],
    ['code', {}, 'lj-1', '1'],
    ['name, whatever its case and accents', {}, ' DEPOSITO', '3'],
    ['city, or without one', { cidades: ['são paulo', WITHOUT_VALUE] }, '', '14'],
    ['missing classification', { classificacao_ids: [WITHOUT_VALUE] }, '', '123'],
    ['two filters at once', { ufs: ['SP'], status: ['true'] }, '', '1'],
    ['responsible user', { responsavel_ativo_usuario_ids: ['ana'] }, '', '1'],
  ])('finds targets by %s', (_what, values, search, ids) => {
    expect(idsOf(filterTargets(targets, filters, values, search))).toBe(ids);
  });
});

it('sorts the target code LJ-2 before LJ-10, and cities without regard to accents', () => {
  // Target 4 has no city and comes first. Without accents, targets 2 and 1 tie on the city, so PE
  // puts 2 before SP.
  expect(idsOf(sortTargets(targets, { key: 'cidade_estado', direction: 'asc' }))).toBe('4321');
  expect(idsOf(sortTargets(targets, { key: 'codigo_externo', direction: 'desc' }))).toBe('1234');
});

it('shows the last page of targets if the requested page no longer exists', () => {
  // Four targets in pages of three fill pages 0 and 1, so page 6 becomes page 1 with only the
  // fourth target.
  expect(getTargetPage(targets, 6, 3)).toEqual({ items: targets.slice(3), total: 4 });
});

it('the filters offer only values that occur in the targets', () => {
  // The fourth target is left out, so its classification must not be offered.
  const { cidades, responsaveis, classificacoes, empty_options } = collectTargetFilterOptions(
    targets.slice(0, 3),
  );
  // Both spellings stay, as options are merged only if their values are identical.
  expect(cidades.map(({ value }) => value)).toEqual(['Bauru', 'São Paulo', 'sao paulo']);
  expect(responsaveis.map(({ value, label }) => [value, label])).toEqual([['ana', 'Ana']]);
  expect(classificacoes).toEqual([]);
  expect(empty_options).toMatchObject({ sem_classificacao: true, sem_responsaveis: true, sem_cidade: false });
});
