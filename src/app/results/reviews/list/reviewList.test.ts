/*
 * Checks the list's filters and word search against three small rows, without rendering the page.
 * The rows pass through the same `filterRows` and `withFilterOptionsFromRows` helpers with real
 * filter definitions, so the expected values also pin down the texts from the formatters.
 */
import { expect, test } from 'vitest';
import type { ReviewStatus } from '../../../../form/records/executionRecords';
import type { ReviewListRow } from '../../../../form/records/reviewRecords';
import { filterRows, withFilterOptionsFromRows } from '../../../core/grid/lists/filterRows';
import { toPortalWords } from '../../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../../core/vocabulary/vocabulary';
import { buildReviewFilters, getDefaultReviewStatuses, reviewSearch } from './reviewFilters';

/**
 * The id is the execution number as a string, which is what the expected results list. Given
 * fields come last and can replace the status.
 */
const review = (fields: Partial<ReviewListRow>) =>
  ({ id: String(fields.numero_execucao), status: 'PENDENTE', ...fields }) as ReviewListRow;

const ROWS = [
  review({ numero_execucao: 1, executor_nome: 'João', revisor_nome: 'Ana', finalizado_por_nome: 'Bia' }),
  review({
    numero_execucao: 2,
    executor_nome: 'Bia',
    finalizado_por_codigo: '7',
    finalizado_por_nome: 'Bia',
  }),
  review({ numero_execucao: 3, status: 'APROVADA', comentario: 'Confere' }),
];
const FILTERS = buildReviewFilters(toPortalWords(DEFAULT_VOCABULARY), ['PENDENTE', 'APROVADA']);

test.each<[ReviewStatus[], ReviewStatus[]]>([
  [
    ['PENDENTE', 'APROVADA', 'AJUSTE_SOLICITADO'],
    ['PENDENTE', 'AJUSTE_SOLICITADO'],
  ],
  [['REPROVADA', 'CANCELADA'], ['REPROVADA']],
  [[], ['PENDENTE', 'EM_ANALISE', 'AJUSTE_SOLICITADO']],
])('for users who may see the review states %j, the list initially shows %j', (visible, usual) => {
  expect(getDefaultReviewStatuses(visible)).toEqual(usual);
});

// An empty set of values doesn't fall back to the initial status: 'aprovada' finds row 3, although
// the filter starts with `PENDENTE`. In the last case, 'Bia' leaves row 2, but 'ana' occurs only
// in row 1.
test.each([
  [{ status: ['PENDENTE'] }, '', ['1', '2']],
  [{ revisor: ['Sem revisor'] }, '', ['2', '3']],
  [{ executor: ['7 - Bia'] }, '', ['2']],
  [{}, 'joao', ['1']],
  [{}, 'aprovada', ['3']],
  [{ designado: ['Bia'] }, 'ana', []],
])('the filters %j with the search “%s” find the reviews %j', (values, search, found) => {
  const { rows } = filterRows(ROWS, FILTERS, values, reviewSearch(search));
  expect(rows.map(({ id }) => id)).toEqual(found);
});

test('a closed filter shows the name of a single selected option, or the number of several', () => {
  // `map` also passes an index, which `closedText` ignores as it takes one parameter.
  const texts = [[], ['PENDENTE'], ['PENDENTE', 'APROVADA']].map(FILTERS.status.closedText);
  expect([...texts, FILTERS.revisor.closedText(['Ana'])]).toEqual([
    'Todos',
    'Pendente',
    '2 itens selecionados',
    'Ana',
  ]);
});

test('the filters offer only values of the listed reviews, but every status that the user may see', () => {
  const { executor, revisor, status } = withFilterOptionsFromRows(FILTERS, ROWS);
  const valuesOf = (filter: { options: { value: string }[] }) => filter.options.map(({ value }) => value);
  // Rows 2 and 3 share one 'Sem revisor' option, and row 3 adds no executor, as its dash becomes
  // an empty text.
  expect([executor, revisor, status].map(valuesOf)).toEqual([
    ['7 - Bia', 'Bia'],
    ['Ana', 'Sem revisor'],
    ['PENDENTE', 'APROVADA'],
  ]);
});
