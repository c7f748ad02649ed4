/*
 * Checks the logic of the conflict dialog without rendering it: the choice of banner, the actions
 * offered online and offline, the list of decisions to send, and the restoring of stored
 * decisions. Most cases start from one view with two differing answers and spread a few changes
 * over it, so each row states only what sets it apart.
 */
import { expect, test } from 'vitest';
import type { ConflictResolutionView } from '../../../../offline/dormant/reconciliation/conflictView';
import { conflictBanner } from './conflictBanner';
import {
  buildReconciliationDecisions,
  type Choices,
  type ConflictControls,
  conflictDialogControls,
} from './conflictControls';
import { conflictDialogReducer, INITIAL_CONFLICT_STATE } from './conflictReducer';

/** Two questions were answered differently on the phone and on the server. */
const divergent = {
  hasBaseline: true,
  terminalImpediment: false,
  errorCode: null,
  reconciliationStatus: 'PLAN_READY',
  hasPendingApply: false,
  fifoBlocked: false,
  hasPlan: true,
  divergentCount: 2,
  divergentQuestions: [{ questionId: 'a' }, { questionId: 'b' }],
  canDecide: true,
  canFinish: true,
  stagedDecisions: [],
} as unknown as ConflictResolutionView;

type Changes = Partial<ConflictResolutionView>;
/**
 * Both fields change together, because the controls compare the number of questions with the count
 * before they treat a conflict as decided.
 */
const equal: Changes = { divergentCount: 0, divergentQuestions: [] };
const applied: Changes = { errorCode: 'RECONCILIATION_PACKAGE_ALREADY_APPLIED' };
/**
 * Sets the code and the impediment, as the banner goes by the code whereas the controls go by the
 * impediment.
 */
const cancelled: Changes = { errorCode: 'LOCALFIRST_EXECUTION_CANCELLED', terminalImpediment: true };

// Several rows hold more than one state at once to pin down the order of the rules. The last one
// combines a cancelled execution with a missing baseline and expects the banner about the
// baseline, because that rule comes first.
test.each<[string, Changes]>([
  ['2 pergunta(s) com respostas diferentes', {}],
  ['Permissão necessária para decidir respostas divergentes', { canDecide: false }],
  ['Respostas compatíveis para reconciliação', equal],
  ['Alterações concorrentes detectadas', { ...equal, hasPlan: false }],
  ['Aguardando resolução da execução anterior na fila FIFO', { hasPlan: false, fifoBlocked: true }],
  ['Envio da reconciliação pendente de confirmação', { hasPendingApply: true, fifoBlocked: true }],
  ['Pacote já aplicado no servidor', { ...applied, hasPendingApply: true }],
  [
    'Respostas reconciliadas no servidor (execução em andamento)',
    { ...applied, reconciliationStatus: 'APPLIED_UNFINISHED' },
  ],
  [
    'Execução encerrada ou removida no servidor',
    { ...cancelled, reconciliationStatus: 'APPLIED_UNFINISHED' },
  ],
  ['Reconciliação automática indisponível para este pacote', { ...cancelled, hasBaseline: false }],
])('shows the banner “%s” if a conflict between answers has the state %j', (title, changes) => {
  // The permission is always granted here, so the row about missing permission rests on
  // `canDecide` alone.
  expect(conflictBanner({ ...divergent, ...changes }, true).title).toBe(title);
});

const both: Choices = { a: 'USE_LOCAL', b: 'KEEP_SERVER' };

// The columns are the case, its changes, the controls expected online, those expected offline, and
// the choices, which are empty if left out. With only question a decided, b has no choice, so
// `decide` is offered but `apply` is not. Storing decisions needs no connection, so `stage` is in
// both lists.
test.each<[string, Changes, (keyof ConflictControls)[], (keyof ConflictControls)[], Choices?]>([
  ['the answers aren’t compared yet', { hasPlan: false }, ['analyse'], []],
  ['the comparison is outdated', { errorCode: 'RECONCILIATION_PLAN_STALE' }, ['analyse'], [], both],
  ['no answers differ', equal, ['analyse', 'conclude'], []],
  ['no answers differ, but another execution is first', { ...equal, fifoBlocked: true }, ['analyse'], []],
  ['one of two conflicts is decided', {}, ['analyse', 'decide'], ['decide'], { a: 'USE_LOCAL' }],
  ['all conflicts are decided', {}, ['analyse', 'decide', 'apply'], ['decide'], both],
  [
    'all conflicts are decided, but another execution is first',
    { fifoBlocked: true },
    ['analyse', 'decide', 'stage'],
    ['decide', 'stage'],
    both,
  ],
  ['the user may not decide', { canDecide: false }, ['analyse'], [], both],
  ['the server’s response was lost', { hasPendingApply: true }, ['replay'], [], both],
  ['the server has merged the answers', applied, [], []],
  ['they are merged, but the response was lost', { ...applied, hasPendingApply: true }, ['replay'], []],
  ['the execution is cancelled', { ...cancelled, hasPendingApply: true }, [], [], both],
])('if %s, the conflict dialog offers $2 (offline: $3)', (_, changes, online, offline, choices = {}) => {
  const offered = (isOnline: boolean) => {
    const circumstances = { hasReconcilePermission: true, choices, online: isOnline };
    const controls = conflictDialogControls({ ...divergent, ...changes }, circumstances);
    // Collects the names of the controls that are true. The expected lists must follow the order
    // of the fields in the controls object, since `toEqual` compares arrays by position.
    return Object.entries(controls).flatMap(([name, isOffered]) => (isOffered ? name : []));
  };
  expect(offered(true)).toEqual(online);
  expect(offered(false)).toEqual(offline);
});

// The choices are given as b, then a, to show that the result follows the view and not the order
// in which the user decided.
test('sends the worker’s decisions about conflicting answers in the order of the questions', () => {
  expect(buildReconciliationDecisions(divergent, { b: 'KEEP_SERVER', a: 'USE_LOCAL' })).toEqual([
    { question_id: 'a', decision: 'USE_LOCAL' },
    { question_id: 'b', decision: 'KEEP_SERVER' },
  ]);
  // Question b has no choice here. A partial list must not be built, so the whole call throws.
  expect(() => buildReconciliationDecisions(divergent, { a: 'USE_LOCAL' })).toThrow(
    'RECONCILIATION_RESPONSE_DIVERGENT',
  );
});

// Stored decisions are taken over only if there are no choices yet.
test('restores earlier decisions about conflicting answers, unless the worker has made new ones', () => {
  const stagedDecisions = [{ question_id: 'a', decision: 'USE_LOCAL' as const }];
  const read = { type: 'viewRead', view: { ...divergent, stagedDecisions } } as const;
  expect(conflictDialogReducer(INITIAL_CONFLICT_STATE, read).choices).toEqual({ a: 'USE_LOCAL' });
  const chosen = conflictDialogReducer(INITIAL_CONFLICT_STATE, {
    type: 'chosen',
    questionId: 'b',
    decision: 'KEEP_SERVER',
  });
  // The stored decision about a is not merged in: one new choice is enough to keep the state's
  // choices as they are.
  expect(conflictDialogReducer(chosen, read).choices).toEqual({ b: 'KEEP_SERVER' });
});
