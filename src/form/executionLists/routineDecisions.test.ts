/*
 * Checks the decisions behind the worker's list as tables of inputs and results: how a row opens,
 * whether it works offline, and which tab is shown. A separate test pins the exact text of the
 * permission signature.
 */
import { expect, test } from 'vitest';
import type { ExecutionStatus, OfflineExecutionMarkers, RoutineRow } from '../records/executionRecords';
import { isRoutineRowOfflineReady, offlineOpenDecision, routineAuthSignature } from './routineDecisions';
import { resolveRoutineTab } from './routineParameters';

// Readiness matters only for starting: offline, a `PENDENTE` row that isn't ready is blocked,
// while one `EM_ANDAMENTO` opens anyway if it is editable. Online, the first case gives `DETAIL`
// although everything else would allow the runner.
test.each<[ExecutionStatus, boolean, boolean, boolean, string]>([
  ['PENDENTE', false, true, true, 'DETAIL'],
  ['PENDENTE', true, true, true, 'RUNNER'],
  ['PENDENTE', true, true, false, 'BLOCK_START'],
  ['EM_ANDAMENTO', true, true, false, 'RUNNER'],
  ['EM_ANDAMENTO', true, false, true, 'BLOCK_UNPREPARED'],
  ['CORRECAO_SOLICITADA', true, true, true, 'DETAIL'],
])('a %s row, offline %s, editable %s, ready %s opens $4', (status, offline, mayRespond, ready, decision) => {
  expect(offlineOpenDecision(status, offline, mayRespond, ready)).toBe(decision);
});

// Only the id 'prepared' is in the set of prepared executions. Without an active work package, or
// without an operational marker on the row, that set alone decides. Otherwise a conflict outweighs
// `READY`, and being prepared helps only together with the legacy eligibility code.
test.each<[string, OfflineExecutionMarkers, boolean, boolean]>([
  ['other', { _work_package_operational: 'READY' }, true, true],
  ['other', { _work_package_operational: 'READY' }, false, false],
  ['other', { _work_package_operational: 'READY', _work_package_conflict: 'X' }, true, false],
  ['prepared', { _work_package_operational: 'RECEIVED_ONLY' }, true, false],
  [
    'prepared',
    {
      _work_package_operational: 'RECEIVED_ONLY',
      _work_package_eligibility_code: 'LOCALFIRST_LEGACY_START2_PRESENT',
    },
    true,
    true,
  ],
  ['prepared', {}, true, true],
])('execution “%s” (%j, work package %s) works offline: %s', (id, markers, isWorkPackageActive, isReady) => {
  // The cast lets the row hold just the id and the markers, which are all that the function reads.
  const row = { id, ...markers } as RoutineRow;
  expect(isRoutineRowOfflineReady(row, isWorkPackageActive, new Set(['prepared']))).toBe(isReady);
});

test('doesn’t treat a user’s permissions as changed if only their order is different', () => {
  const account = { userId: 'u', empresaId: null, canOperateExecutions: true, isPortalAdmin: false };
  const signature = routineAuthSignature({ ...account, permissoes: ['B', 'A', 'B'], papeisGlobais: [] });
  // The repeated 'B' is dropped and the rest sorted, giving 'A,B'. The missing company becomes
  // 'none', and the empty list of roles leaves nothing after the last bar.
  expect(signature).toBe('u|none|op:1|adm:0|A,B|');
});

// A tab that the user may not see gives way to the other one. With neither allowed, the result is
// 'execucoes'.
test.each([
  [' REVISOES ', true, true, 'revisoes'],
  ['revisoes', true, false, 'execucoes'],
  ['execucoes', false, true, 'revisoes'],
  [null, true, true, 'execucoes'],
  [null, false, true, 'revisoes'],
  ['revisoes', false, false, 'execucoes'],
])('requested tab %j, executions allowed %s, reviews %s: opens %s', (requested, executions, reviews, tab) => {
  expect(resolveRoutineTab(requested, executions, reviews)).toBe(tab);
});
