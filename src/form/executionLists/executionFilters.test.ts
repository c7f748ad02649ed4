/*
 * Checks the path of the list filters: read from the URL, applied to rows, counted, and written
 * back to the URL. It also covers the options that a filter menu offers and the free text search.
 * Rows go through the same schema as server data, and the filter cases get a fixed day, because
 * whether a row is overdue depends on today.
 */
import { expect, test } from 'vitest';
import { parse } from '../../text/data/schema';
import { todayInSaoPaulo } from '../../text/time/dates';
import { type ListedExecution, listedExecution } from '../records/executionRecords';
import {
  countActiveExecutionFilters,
  type ExecutionFacet,
  type ExecutionListFilters,
  filterExecutions,
} from './executionFilters';
import { searchExecutionRows } from './executionSearch';
import { readExecutionListFilters, writeExecutionListFilters } from './filterAddress';
import { executionFilterOptions, withSelectedFilterOptions } from './filterOptions';

/**
 * An empty address gives filters that let every row pass, so each case below sets only the fields
 * it is about.
 */
const NO_FILTERS = readExecutionListFilters(new URLSearchParams());

/** 23:30 of 2 May in São Paulo, but already 3 May in UTC. */
const TODAY = todayInSaoPaulo(new Date('2024-05-03T02:30:00Z'));

/**
 * The given fields come last and so replace the defaults. The schema fills in members that are
 * missing here, such as the user.
 */
function row(id: string, fields: Partial<ListedExecution>): ListedExecution {
  return parse(listedExecution, {
    id,
    numero_execucao: 'OFFLINE',
    status: 'PENDENTE',
    created_at: '2024-04-01T12:00:00Z',
    formulario_id: 'f1',
    formulario_nome: 'Vistoria',
    alvo_id: 'a1',
    alvo_nome: 'Loja Centro',
    ...fields,
  }) as ListedExecution;
}

/**
 * The numbers 123 and 1230 show that the number filter compares whole numbers, not beginnings. The
 * last row has no scheduled day, so it drops out as soon as either end of a range is set.
 */
const rows = [
  row('yesterday', { numero_execucao: 123, data_programada_data: '2024-05-01', usuario_id: 'u1' }),
  row('today', { numero_execucao: '1230', data_programada_data: '2024-05-02', alvo_id: 'a2' }),
  // 22:00 of 1 May in São Paulo, although the text begins with 2 May
  row('late-yesterday', {
    data_programada: '2024-05-02T01:00:00Z',
    status: 'EM_ANDAMENTO',
    formulario_id: 'f2',
  }),
  row('undated', { alvo_id: 'a2', usuario_id: 'u1' }),
];

// Overdue isn't a status of the rows: it matches those scheduled before 2 May, whatever their own
// status. Selected statuses are alternatives, whereas different filters must all match. A facet in
// the third place is skipped even though its filter is set. Letters in the number filter match
// nothing, rather than switching the filter off.
test.each<[string, Partial<ExecutionListFilters>, ExecutionFacet | undefined, string[]]>([
  ['no filter', {}, undefined, ['yesterday', 'today', 'late-yesterday', 'undated']],
  ['number with # and zeros', { executionNumber: ' #000123 ' }, undefined, ['yesterday']],
  ['letters as a number', { executionNumber: 'abc' }, undefined, []],
  ['overdue status', { statuses: ['EM_ATRASO'] }, undefined, ['yesterday', 'late-yesterday']],
  [
    'any of two statuses',
    { statuses: ['EM_ATRASO', 'PENDENTE'] },
    undefined,
    ['yesterday', 'today', 'late-yesterday', 'undated'],
  ],
  ['unsent status', { statuses: ['PENDENTE_ENVIO'] }, undefined, []],
  ['form, not status', { statuses: ['PENDENTE_ENVIO'], formIds: ['f2'] }, 'status', ['late-yesterday']],
  ['target and user', { targetIds: ['a2'], designatedIds: ['u1'] }, undefined, ['undated']],
  ['target, not user', { targetIds: ['a2'], designatedIds: ['u1'] }, 'designated', ['today', 'undated']],
  ['earliest day', { scheduledFrom: '2024-05-02' }, undefined, ['today']],
  ['latest day', { scheduledTo: '2024-05-01' }, undefined, ['yesterday', 'late-yesterday']],
  ['reversed range of days', { scheduledFrom: '2024-05-02', scheduledTo: '2024-05-01' }, undefined, []],
])('filters executions by %s', (_, filters, ignored, ids) => {
  const shown = filterExecutions(rows, { ...NO_FILTERS, ...filters }, ignored, TODAY);
  expect(shown.map(({ id }) => id)).toEqual(ids);
});

test('reads valid filters from the URL, ignores invalid ones, and keeps other parameters', () => {
  // Has one example of each value to drop: a status that the list doesn't offer, a repeated
  // status, a month 13 and an empty target id.
  const address = new URLSearchParams(
    'tab=execucoes&status=EM_ATRASO&status=CANCELADA&status=EM_ATRASO&programadaDe=2024-13-01&programadaAte=2024-05-31&alvoId=a2&alvoId=&alvoId=a1&numeroExecucao=%20',
  );
  const filters = readExecutionListFilters(address);
  expect(filters).toEqual({
    ...NO_FILTERS,
    executionNumber: ' ',
    scheduledTo: '2024-05-31',
    statuses: ['EM_ATRASO'],
    targetIds: ['a2', 'a1'],
  });
  // Counts the latest day, the status and the targets. Two targets are one filter, and a number of
  // only spaces is none.
  expect(countActiveExecutionFilters(filters)).toBe(3);
  // Writing replaces the filter parameters but keeps `tab`. The invalid day and the blank number
  // disappear, and the repeated form id is written once.
  const written = writeExecutionListFilters(address, { ...filters, formIds: ['f1', 'f1'] });
  expect(written.toString()).toBe(
    'tab=execucoes&programadaAte=2024-05-31&status=EM_ATRASO&alvoId=a2&alvoId=a1&formularioId=f1',
  );
});

test('the target filter offers the targets of all listed executions, and those already selected', () => {
  // Target a3 occurs twice and keeps its first name, and a5 has a blank name and gives no option.
  // The order ignores accents and case and compares numbers by value, so 2 comes before 10.
  const options = executionFilterOptions(
    [
      row('1', { alvo_id: 'a10', alvo_nome: ' Ótica 10 ' }),
      row('2', { alvo_id: 'a2', alvo_nome: 'otica 2' }),
      row('3', { alvo_id: 'a3', alvo_nome: 'Loja', alvo_codigo_externo: ' L3 ' }),
      row('4', { alvo_id: 'a3', alvo_nome: 'Renamed since' }),
      row('5', { alvo_id: 'a5', alvo_nome: ' ' }),
    ],
    'target',
  );
  expect(options.map(({ label }) => label)).toEqual(['L3 · Loja', 'otica 2', 'Ótica 10']);
  const known = [{ id: 'a7', label: 'Mercado' }];
  // A selected target must stay visible to be deselected, even if no listed row has it. Its label
  // comes from the known options, or is the id itself, as for `gone`. Target a2 is already offered
  // and isn't repeated.
  expect(withSelectedFilterOptions(options, known, ['a7', 'a2', 'gone']).map(({ label }) => label)).toEqual([
    'gone',
    'L3 · Loja',
    'Mercado',
    'otica 2',
    'Ótica 10',
  ]);
});

// Unlike the number filter, the search accepts part of a number, such as 23 for 123. Case, accents
// and no-break spaces make no difference.
test.each(['', ' 000123 ', '#000123', '23', 'CENTRO', 'l-7', 'joão', 'joao\u00a0reis'])(
  'the search “%s” finds an execution by its number, target or user',
  (text) => {
    const found = row('1', { numero_execucao: 123, alvo_codigo_externo: 'L-7', designado_nome: 'JOÃO REIS' });
    expect(searchExecutionRows(text)(found)).toBe(true);
    // The added letter occurs nowhere in the row, which proves that the search doesn't simply
    // accept everything.
    expect(searchExecutionRows(`${text}x`)(found)).toBe(false);
  },
);
