/** Decides what the address of an execution shows: the form, another screen, or why it can't be filled now. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { offlineProtocolFor } from '../../../form/offlineEligibility';
import { isMissingImagesError } from '../../../offline/runnerReadiness/unavailableReason';
import { errorCodeOf } from '../../../text/data/codedErrors';
import { executionResultPath } from '../leaving/executionResultPath';
import { runnerPopRedirect } from '../leaving/returnPaths';
import { type OpenedExecution, saveStrategyOf } from '../opened/openedExecution';
import type { LocalViewRead } from './useExecutionStatusOnPhone';

export type RunnerContent =
  | { kind: 'loading' }
  | { kind: 'loadFailed' }
  | { kind: 'localCopyUnverified' }
  | { kind: 'elsewhere'; path: string }
  | { kind: 'preparationFailed'; failure: unknown }
  | { kind: 'imagesMissing' }
  | { kind: 'sentWithoutContent' }
  | { kind: 'form'; opened: OpenedExecution };

interface RunnerRouteFacts {
  opened: OpenedExecution | null;
  failure: unknown;
  /** The form that was shown last, perhaps with answers that aren't stored yet. */
  lastShown: OpenedExecution | null;
  isLoading: boolean;
  hasIdentity: boolean;
  local: LocalViewRead | null;
  isOffline: boolean;
  isInAndroidApp: boolean;
  navigationType: string;
  returnTo: string;
  /** Whether the execution was opened from the send queue, to inspect the data on this phone. */
  inspectsLocalData: boolean;
}

/** Errors that say that the phone can't fill the execution without the server. With a connection, they don't matter. */
const HARMLESS_ONLINE = [
  'OFFLINE_STRUCTURE_UNAVAILABLE',
  'OFFLINE_PREPARATION_MISSING',
  'OFFLINE_QUESTION_UNSUPPORTED',
  'OFFLINE_EXECUTION_UNSUPPORTED',
];

/** Reasons not to open a form. They don't close an open form, as its answers may not be stored yet. */
const OBSTACLES: readonly RunnerContent['kind'][] = [
  'loading',
  'loadFailed',
  'localCopyUnverified',
  'preparationFailed',
  'imagesMissing',
];

export function decideRunnerContent(facts: RunnerRouteFacts): RunnerContent {
  const opening = decideInitialRunnerContent(facts);
  const { opened, lastShown } = facts;
  const stays = OBSTACLES.includes(opening.kind);
  // if another user has ended the execution, the form stays open to say so and to show unsaved answers
  const isEnded =
    opening.kind === 'elsewhere' && opened !== null && saveStrategyOf(opened.execution) === 'server';
  return lastShown && (stays || isEnded) ? { kind: 'form', opened: opened ?? lastShown } : opening;
}

function decideInitialRunnerContent(facts: RunnerRouteFacts): RunnerContent {
  const { opened, local, hasIdentity, isOffline, returnTo } = facts;
  if (!opened) return { kind: getLoadingOrErrorScreen(facts) };
  const { execution } = opened;
  if (execution._late_answers) return { kind: 'form', opened };
  const isPhoneCopy = execution._localfirst === true;
  if (isPhoneCopy && hasIdentity && !local) return { kind: 'loading' };
  if (isPhoneCopy && hasIdentity && !local?.view) return { kind: 'localCopyUnverified' };

  const wayOut = runnerPopRedirect({
    navigationType: facts.navigationType,
    localFirst: isPhoneCopy,
    localFirstState: local?.view?.progress.localFirstState ?? execution._localfirst_state,
    executionStatus: execution.status,
    returnTo,
    isNativeMobile: facts.isInAndroidApp,
  });
  if (wayOut) return { kind: 'elsewhere', path: wayOut };
  if (!isPhoneCopy && !execution._offline_created && !isOpenExecutionStatus(execution.status)) {
    return { kind: 'elsewhere', path: executionResultPath(execution.id, returnTo) };
  }
  const isRefused =
    hasIdentity &&
    // `local` describes downloaded executions, not those created on this phone
    !execution._offline_created &&
    Boolean(local?.failure) &&
    offlineProtocolFor(opened) !== null &&
    (isOffline || !HARMLESS_ONLINE.includes(errorCodeOf(local?.failure)));
  if (isRefused) return { kind: 'preparationFailed', failure: local?.failure };
  return getFormOrSentNotice(opened, facts.inspectsLocalData);
}

function getLoadingOrErrorScreen({ isLoading, failure }: RunnerRouteFacts) {
  if (isLoading) return 'loading';
  return isMissingImagesError(failure) ? 'imagesMissing' : 'loadFailed';
}

function getFormOrSentNotice(opened: OpenedExecution, inspectsLocalData: boolean): RunnerContent {
  const { execution } = opened;
  const { _local_preserved_answers: respostas, _local_preserved_observation: observacao_final = null } =
    execution;
  if (inspectsLocalData && respostas) {
    return { kind: 'form', opened: { ...opened, execution: { ...execution, respostas, observacao_final } } };
  }
  return execution._db_first_unavailable ? { kind: 'sentWithoutContent' } : { kind: 'form', opened };
}
