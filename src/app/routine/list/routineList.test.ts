/*
 * Checks the rules that decide what a tab of the list shows: which filters apply, which statuses
 * are offered, which periods are valid and when a placeholder stands in for the rows. The
 * placeholder cases share a few readings of the list and of the phone, which each case varies by
 * spreading.
 */
import { expect, test } from 'vitest';
import type { ListedExecution } from '../../../form/records/executionRecords';
import { RoutineOfflineError } from '../../../offline/routine/routinePermission';
import { isValidPeriod, listStatusFilterOptions, NO_FILTERS, pickFiltersForTab } from './filters/tabFilters';
import { getExecutionsTabPlaceholder } from './notices/tabPlaceholder';

test('each tab applies only those filters of the URL that it offers', () => {
  const filters = {
    ...NO_FILTERS,
    designatedIds: ['ana'],
    statuses: ['PENDENTE' as const, 'EM_ANALISE' as const, 'EM_ATRASO' as const, 'PENDENTE_ENVIO' as const],
  };
  // EM_ANALISE belongs to reviews, so it is dropped here, and PENDENTE_ENVIO is kept by neither
  // tab. `toMatchObject` ignores filters that aren't named, but the arrays must match in full.
  expect(pickFiltersForTab(filters, 'execucoes')).toMatchObject({
    designatedIds: ['ana'],
    statuses: ['PENDENTE', 'EM_ATRASO'],
  });
  expect(pickFiltersForTab(filters, 'revisoes')).toMatchObject({
    designatedIds: [],
    statuses: ['PENDENTE', 'EM_ANALISE'],
  });
});

test('the status filter offers only statuses that still have results, and those that are selected', () => {
  // The first row gives two options, its status and the overdue one, because its date is long
  // past. The second has another target and is filtered out, so its status isn't offered. 'Em
  // andamento' has no row and appears only because it is selected.
  const rows = [
    { status: 'PENDENTE', alvo_id: 'loja', data_programada_data: '2020-01-01' },
    { status: 'CORRECAO_SOLICITADA', alvo_id: 'other' },
  ] as ListedExecution[];
  const filters = { ...NO_FILTERS, targetIds: ['loja'], statuses: ['EM_ANDAMENTO' as const] };
  expect(listStatusFilterOptions(rows, filters, 'execucoes').map(({ label }) => label)).toEqual([
    'Pendente',
    'Em andamento',
    'Em atraso',
  ]);
});

// A period may begin and end on the same day, and an empty end leaves it open.
test.each([
  ['2027-03-09', '2027-03-10', true],
  ['2027-03-10', '2027-03-10', true],
  ['2027-03-10', '2027-03-09', false],
  ['2027-03-10', '', true],
])('the list can be filtered by the period from “%s” to “%s”: %s', (from, to, isValid) => {
  expect(isValidPeriod(from, to)).toBe(isValid);
});

/**
 * The last argument marks the error as one that unlocking resolves, which the case with the
 * phone's data locked expects as `needsUnlock: true`.
 */
const locked = new RoutineOfflineError('OFFLINE_SCOPE_LOCKED', 'Desbloqueio cancelado.', true);
const failed = { data: undefined, error: locked, isPending: false };
const pending = { data: undefined, error: null, isPending: true };
/**
 * An empty list counts as loaded, since only undefined data means that there is no response.
 */
const there = { data: [], error: null, isPending: false };
const phone = { isLocalWorkPending: false, failure: null, queueRows: [] };

// The order of the checks matters where several conditions hold. With the list failed and the
// phone still pending, the list's error wins. Once the queue has a row, that error is skipped, and
// the pending phone isn't shown as loading either, because the list's error already asks for
// unlocking. The result is null.
test.each([
  ['list loading', pending, phone, { kind: 'listLoading' }],
  ['phone’s data loading', there, { ...phone, isLocalWorkPending: true }, { kind: 'phoneLoading' }],
  [
    'list needs the screen lock',
    failed,
    { ...phone, isLocalWorkPending: true },
    { kind: 'listFailed', failure: locked },
  ],
  ['vault locked, but queue known', failed, { ...phone, isLocalWorkPending: true, queueRows: [1] }, null],
  ['phone’s data locked', there, { ...phone, failure: locked }, { kind: 'phoneFailed', needsUnlock: true }],
  ['all loaded', there, phone, null],
])('shows a placeholder until the list and the phone’s data are loaded: %s', (_, list, held, placeholder) => {
  expect(getExecutionsTabPlaceholder(list, held)).toEqual(placeholder);
});
