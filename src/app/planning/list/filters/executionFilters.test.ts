/*
 * Tests the path from the page's address to the rows and menus of the list. Queries are parsed
 * with real filter definitions, then either written back as an address or used to narrow a few
 * made-up rows. The definitions are built once, without loaded options, and shared by the tests.
 */
import { describe, expect, it } from 'vitest';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { ScopeOffer } from '../../../../form/records/planningRecords';
import { listFilterPreferenceKeys, parseStoredFilterKeys } from '../../../core/grid/filters/visibleFilters';
import { filterRows } from '../../../core/grid/lists/filterRows';
import { toPortalWords } from '../../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../../core/vocabulary/vocabulary';
import { buildExecutionFilters, searchExecutions } from './executionFilters';
import { buildListUrlParams, parseListUrlParams, parseScrollPosition } from './listAddress';
import { collectFilterOptions, getVisibleFilterOptions } from './offeredOptions';

/**
 * 'TODAS' is left out on purpose, so that a query can ask for a scope that isn't allowed. The
 * initial scope, 'EQUIPE', is a default and so doesn't appear in a written address.
 */
const scopes: ScopeOffer = { allowed: ['PROPRIAS', 'EQUIPE'], initial: 'EQUIPE' };
const definitions = buildExecutionFilters(toPortalWords(DEFAULT_VOCABULARY), scopes);
const read = (query: string) => parseListUrlParams(new URLSearchParams(query), definitions);

describe('the URL of the list', () => {
  // Each pair is a query and what remains after reading and writing it. 'ASC' turns into 'desc'
  // because only the exact word 'asc' sorts upwards, and `__proto__` checks that inherited
  // property names don't pass as sort keys. In the last pair the order changes, as parameters are
  // written in the order of the definitions.
  it.each([
    ['', ''],
    ['status=finalizada,%20SUMIU&escopo=TODAS&sort=localizacao', 'status=FINALIZADA'],
    ['designado=u1&executor=u2&alvos=a1,,a2%20', 'designado=u1&executor=u2&alvos=a1%2Ca2'],
    ['escopo=PROPRIAS&designado=u1', 'escopo=PROPRIAS'],
    ['sort=numero_execucao&direction=ASC', 'sort=numero_execucao&direction=desc'],
    ['sort=created_at&direction=desc&outra=1', ''],
    ['sort=__proto__', ''],
    ['conclusao_ate=2026-02-01&criacao_de=2026-01-01', 'criacao_de=2026-01-01&conclusao_ate=2026-02-01'],
  ])('keeps only the valid parts of the list’s URL query %j, which are %j', (query, kept) => {
    const list = read(query);
    expect(buildListUrlParams({ ...list, definitions, text: '', number: '', day: null }).toString()).toBe(
      kept,
    );
  });

  // A number alone moves into the search as '#128'. If there is also a search text, that text
  // keeps the search and the number stays in its filter.
  it.each([
    ['numero_execucao=128', '#128', ''],
    ['numero_execucao=%23128', '#128', ''],
    ['numero_execucao=128&busca=loja', 'loja', '128'],
  ])('the URL query %s sets the search to %j, and the number filter to %j', (query, search, number) => {
    expect(read(query)).toMatchObject({ search, values: { numero_execucao: number } });
  });

  it('restores the scroll position from the URL, but ignores invalid values', () => {
    const left = (query: string) => parseScrollPosition(new URLSearchParams(query));
    // The scroll position is rounded, 812.4 to 812. The card's top may be negative, as a card can
    // start above the visible area.
    expect(
      left('data_mobile=2026-02-01&rolagem_mobile=812.4&execucao_mobile=ab-1&posicao_mobile=-3'),
    ).toEqual({ day: '2026-02-01', scroll: 812, card: { key: 'ab-1', top: -3 } });
    // The card is dropped for its id, which decodes to a quote and a bracket, although its
    // position is valid. A scroll position must be above zero.
    expect(left('data_mobile=ontem&rolagem_mobile=-1&execucao_mobile=%22%5D&posicao_mobile=3')).toEqual({
      day: null,
      scroll: null,
      card: null,
    });
  });
});

it('shows filters that are new in the app in addition to those that the user has chosen to see', () => {
  const known = listFilterPreferenceKeys(definitions);
  const kept = (stored: unknown) =>
    parseStoredFilterKeys(stored, known, ['numero_execucao', 'responsavel_alvo']);
  // 'outro' is no known filter and is dropped, while the two keys passed as later additions are
  // appended. If no known key remains, or the stored value isn't a list, the result is null
  // instead of an empty choice.
  expect(kept(['status', 'outro'])).toEqual(['status', 'numero_execucao', 'responsavel_alvo']);
  expect(kept(['outro'])).toBeNull();
  expect(kept('status')).toBeNull();
  expect(kept(known)).toEqual(known);
});

describe('filters that are applied to the response', () => {
  // The cast allows rows with only the fields that these tests read. All rows share the number 7,
  // so a search for it finds each of them.
  const row = (id: string, status: string, alvo_id: string, change: Partial<ExecutionSummary> = {}) =>
    ({
      id,
      status,
      alvo_id,
      alvo_nome: `Loja ${alvo_id}`,
      numero_execucao: 7,
      ...change,
    }) as ExecutionSummary;
  const rows = [
    row('e1', 'PENDENTE', 'a10'),
    row('e2', 'PENDENTE', 'a2', { finalizado_por_codigo: '12', finalizado_por_nome: 'Zoé' }),
    row('e3', 'FINALIZADA', 'a2', { responsavel_alvo_usuario_id: 'u1' }),
  ];
  const narrow = (all: ExecutionSummary[], query: string, search = '') =>
    filterRows(all, definitions, read(query).values, searchExecutions(search));
  const found = (query: string, search?: string) => narrow(rows, query, search).rows.map(({ id }) => id);
  // Follows the steps of the list: narrow the rows, collect the options from all of them, then
  // keep those still offered. `earlier` stands for rows of a former response, used only to look up
  // names.
  const offered = (all: ExecutionSummary[], query: string, earlier: ExecutionSummary[] = []) => {
    const { isStillOffered } = narrow(all, query);
    const present = collectFilterOptions(definitions, all);
    return getVisibleFilterOptions(definitions, present, isStillOffered, read(query).values, () => earlier);
  };

  // Different filters must all match, and a search ignores case and outer whitespace. '12 - ZOÉ'
  // is the finishing worker's code and name put together, not one field of the row.
  it.each([
    ['status=PENDENTE', '', ['e1', 'e2']],
    ['status=PENDENTE&alvos=a2', '', ['e2']],
    ['responsavel_alvo=u1', '', ['e3']],
    ['', ' 000007 ', ['e1', 'e2', 'e3']],
    ['', '12 - ZOÉ', ['e2']],
    ['', 'loja a2\n', ['e2', 'e3']],
  ])('the filters “%s” with the search %j find the executions %j', (query, search, ids) => {
    expect(found(query, search)).toEqual(ids);
  });

  it('a filter offers only options that still have results, and those that are selected', () => {
    // No row passes both filters, yet each menu ignores its own choice: target a10 leaves
    // PENDENTE, and status FINALIZADA leaves a2. The selected values are added to these. Then a2
    // comes before a10, as numbers within labels are compared as numbers.
    const { status, alvos } = offered(rows, 'status=FINALIZADA&alvos=a10');
    expect(status?.map(({ value }) => value)).toEqual(['PENDENTE', 'FINALIZADA']);
    expect(alvos?.map(({ value }) => value)).toEqual(['a2', 'a10']);
  });

  it('a filter still shows the name of its selected user if no execution matches', () => {
    const before = [row('e9', 'PENDENTE', 'a1', { usuario_id: 'u9', usuario_nome: 'Ana' })];
    // No rows are present, so the name of u9 comes from the earlier row. Nobody knows u8, which
    // gets the filter's `missingText`.
    const options = offered([], 'designado=u9&executor=u8', before);
    expect(options.designado).toEqual([{ value: 'u9', label: 'Ana' }]);
    expect(options.executor).toEqual([{ value: 'u8', label: 'Executor não encontrado' }]);
  });
});
