/*
 * Checks which screen `decideRunnerContent` picks for an execution's address, and that a form
 * already on screen survives obstacles that would stop it from opening. The tests spread their own
 * changes over one shared set of facts, so each differs from it only in what it names. One test
 * also follows its form into the runner state, to check that it can't be edited.
 */
import { expect, test } from 'vitest';
import { executionStructure } from '../../../form/records/executionRecords';
import { form, question, section } from '../../../form/testForm';
import { CodedError } from '../../../text/data/codedErrors';
import { randomUuid } from '../../../text/data/identifiers';
import { parse } from '../../../text/data/schema';
import type { OpenedExecution } from '../opened/openedExecution';
import { isEditable } from '../state/runnerFacts';
import { createRunnerState } from '../state/runnerState';
import { decideRunnerContent } from './openingDecision';

const asked = question(randomUuid());
const opened = parse(executionStructure, {
  sections: [section('s', [asked])],
  execution: { id: 'e', status: 'PENDENTE', formulario_snapshot: form(section('s', [asked])) },
}) as OpenedExecution;

/**
 * Without an identity, the checks of the phone's copy are skipped; tests that need them set
 * `hasIdentity` and `local`.
 */
const visit = {
  opened,
  failure: null,
  lastShown: null,
  isLoading: false,
  hasIdentity: false,
  local: null,
  isOffline: true,
  isInAndroidApp: false,
  navigationType: 'PUSH',
  returnTo: '',
  inspectsLocalData: false,
};

test('doesn’t open a form while its images are missing, but doesn’t close it if it is already open', () => {
  const unopened = { ...visit, opened: null, failure: new CodedError('ILLUSTRATIONS_NOT_READY') };
  expect(decideRunnerContent(unopened).kind).toBe('imagesMissing');
  // `imagesMissing` counts as an obstacle, and with `opened` null the decision falls back to
  // `lastShown`.
  expect(decideRunnerContent({ ...unopened, lastShown: opened })).toEqual({ kind: 'form', opened });
});

test('if the server has forbidden offline work, doesn’t open an execution stored on the phone', () => {
  const phoneCopy = { ...opened, execution: { ...opened.execution, _localfirst: true as const } };
  // A result without a view, not null: with `local` null, the decision would be `loading`.
  const refused = { view: null, failure: new Error('OFFLINE_AUTHORIZATION_DENIED') };
  const onPhone = { ...visit, opened: phoneCopy, hasIdentity: true, local: refused };
  expect(decideRunnerContent(onPhone).kind).toBe('localCopyUnverified');
  expect(decideRunnerContent({ ...onPhone, lastShown: phoneCopy }).kind).toBe('form');
});

test('shows the unsent answers to an ended execution in a read-only form', () => {
  const execution = { ...opened.execution, status: 'EM_ANDAMENTO' as const, respostas: [] };
  // This mark is checked before `local`, so the failure below can't keep the form from opening.
  const late = { ...opened, execution: { ...execution, _late_answers: true } };
  const local = { view: null, failure: new CodedError('OFFLINE_STRUCTURE_UNAVAILABLE') };
  expect(decideRunnerContent({ ...visit, opened: late, hasIdentity: true, local }).kind).toBe('form');
  const rights = { canStart: true, canRespond: true, canFinalize: true, canCancel: true };
  const state = createRunnerState(late, { hasOutbox: true, pageIndex: 0 });
  // Rights and status are the same in both states; only the execution without `_late_answers` is
  // editable.
  expect([isEditable(state, rights), isEditable({ ...state, execution }, rights)]).toEqual([false, true]);
});

test('keeps a form open if its execution is cancelled, but doesn’t open it again afterwards', () => {
  const cancelled = { ...opened, execution: { ...opened.execution, status: 'CANCELADA' as const } };
  const online = { ...visit, isOffline: false, opened: cancelled };
  // The form receives the cancelled execution rather than `lastShown`, so it can show the new
  // status.
  expect(decideRunnerContent({ ...online, lastShown: opened })).toEqual({ kind: 'form', opened: cancelled });
  expect(decideRunnerContent(online)).toEqual({ kind: 'elsewhere', path: '/execucoes/e' });
});
