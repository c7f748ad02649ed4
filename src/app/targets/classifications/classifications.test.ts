/*
 * Checks the classification list's filters and column texts without rendering anything. Both tests
 * use the same sample row.
 */
import { describe, expect, it } from 'vitest';
import { lowerFirst } from '../../../text/words/casing';
import { filterRows } from '../../core/grid/lists/filterRows';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { classificationColumnsFor } from './classificationColumns';
import { CLASSIFICATION_FILTERS, findClassification } from './classificationFilters';

/**
 * The spaces around the name are deliberate: the column test expects them gone.
 */
const south = {
  id: '1',
  nome: ' Região Sul ',
  cor: '#1976D2',
  ativo: true,
  alvos_ativos: 1,
  alvos_inativos: 0,
  alvos_vinculados: 1,
};

// An empty status list filters nothing, so "#1976" finds the row by its colour alone; with both
// statuses chosen it is found as well.
describe('filters of the classification list', () => {
  it.each([
    [{ search: ' região ', ativo: ['true'] }, true],
    [{ search: '#1976', ativo: [] }, true],
    [{ search: 'norte', ativo: [] }, false],
    [{ search: '', ativo: ['false'] }, false],
    [{ search: '', ativo: ['true', 'false'] }, true],
  ])('the filters %j find the classification “Região Sul” (expected: %s)', ({ search, ativo }, found) => {
    // The search text is turned into a matcher first and passed apart from the status filter; a
    // row must pass both.
    const { rows } = filterRows([south], CLASSIFICATION_FILTERS, { ativo }, findClassification(search));
    expect(rows.length > 0).toBe(found);
  });
});

it('names columns and counts targets in the Portal’s own words', () => {
  const usual = classificationColumnsFor(toPortalWords(DEFAULT_VOCABULARY, lowerFirst));
  expect(usual.map((column) => column.label)).toContain('Alvos ativos');
  // A feminine word shows the agreement: "ativas" instead of "ativos". Only its first letter is
  // lowered in counts, so "Sul" keeps its capital.
  const branches = {
    ...DEFAULT_VOCABULARY,
    alvo: { singular: 'Filial do Sul', plural: 'Filiais do Sul' },
  };
  const words = toPortalWords(branches, lowerFirst);
  const columns = classificationColumnsFor(words);
  expect(columns.map((column) => `${column.label}: ${column.text(south)}`)).toEqual([
    'Classificação: Região Sul',
    'Filiais do Sul ativas: 1 filial do Sul',
    'Filiais do Sul inativas: 0 filiais do Sul',
    'Status: Ativo',
  ]);
});
