/** What the address of an execution shows: the form to fill, or why it can't be filled here and now. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { offlineProtocolFor } from '../../../form/offlineEligibility';
import { lacksImages } from '../../../offline/runnerReadiness/unavailableReason';
import { errorCodeOf } from '../../../text/data/codedErrors';
import { resultPath } from '../leaving/resultPath';
import { runnerPopRedirect } from '../leaving/returnPaths';
import { type OpenedExecution, saveStrategyOf } from '../opened/openedExecution';
import type { LocalViewRead } from './useLocalView';

export type Opening =
  | { kind: 'loading' }
  | { kind: 'loadFailed' }
  | { kind: 'localCopyUnverified' }
  | { kind: 'elsewhere'; path: string }
  | { kind: 'preparationFailed'; failure: unknown }
  | { kind: 'imagesMissing' }
  | { kind: 'sentWithoutContent' }
  | { kind: 'form'; opened: OpenedExecution };

interface Visit {
  opened: OpenedExecution | null;
  /** Why nothing could be opened. */
  failure: unknown;
  /** The form that this visit has shown last, perhaps with answers that stand nowhere else yet. */
  filled: OpenedExecution | null;
  isLoading: boolean;
  hasIdentity: boolean;
  local: LocalViewRead | null;
  isOffline: boolean;
  isInAndroidApp: boolean;
  navigationType: string;
  returnTo: string;
  /** The send queue asks to see what this phone has preserved. */
  inspectsLocalData: boolean;
}

/** Online, an execution that this phone doesn't know is no reason to refuse it. */
const HARMLESS_ONLINE = [
  'OFFLINE_STRUCTURE_UNAVAILABLE',
  'OFFLINE_PREPARATION_MISSING',
  'OFFLINE_QUESTION_UNSUPPORTED',
  'OFFLINE_EXECUTION_UNSUPPORTED',
];

/**
 * These keep a form from being opened. One that is open stays: neither a lost connection nor a grant that is refused
 * takes from the screen what was entered in it.
 */
const OBSTACLES: readonly Opening['kind'][] = [
  'loading',
  'loadFailed',
  'localCopyUnverified',
  'preparationFailed',
  'imagesMissing',
];

export function decideOpening(visit: Visit): Opening {
  const opening = decideAfresh(visit);
  const { opened, filled } = visit;
  const stays = OBSTACLES.includes(opening.kind);
  // somebody else has ended it meanwhile: the form says so, and still shows what was being typed
  const isEnded =
    opening.kind === 'elsewhere' && opened !== null && saveStrategyOf(opened.execution) === 'server';
  return filled && (stays || isEnded) ? { kind: 'form', opened: opened ?? filled } : opening;
}

function decideAfresh(visit: Visit): Opening {
  const { opened, local, hasIdentity, isOffline, returnTo } = visit;
  if (!opened) return { kind: obstacleOf(visit) };
  const { execution } = opened;
  if (execution._late_answers) return { kind: 'form', opened };
  const isPhoneCopy = execution._localfirst === true;
  if (isPhoneCopy && hasIdentity && !local) return { kind: 'loading' };
  if (isPhoneCopy && hasIdentity && !local?.view) return { kind: 'localCopyUnverified' };

  const wayOut = runnerPopRedirect({
    navigationType: visit.navigationType,
    localFirst: isPhoneCopy,
    localFirstState: local?.view?.progress.localFirstState ?? execution._localfirst_state,
    executionStatus: execution.status,
    returnTo,
    isNativeMobile: visit.isInAndroidApp,
  });
  if (wayOut) return { kind: 'elsewhere', path: wayOut };
  if (!isPhoneCopy && !execution._offline_created && !isOpenExecutionStatus(execution.status)) {
    return { kind: 'elsewhere', path: resultPath(execution.id, returnTo) };
  }
  const isRefused =
    hasIdentity &&
    // the store of downloaded executions knows nothing of those created here
    !execution._offline_created &&
    Boolean(local?.failure) &&
    offlineProtocolFor(opened) !== null &&
    (isOffline || !HARMLESS_ONLINE.includes(errorCodeOf(local?.failure)));
  if (isRefused) return { kind: 'preparationFailed', failure: local?.failure };
  return contentOf(opened, visit.inspectsLocalData);
}

function obstacleOf({ isLoading, failure }: Visit) {
  if (isLoading) return 'loading';
  return lacksImages(failure) ? 'imagesMissing' : 'loadFailed';
}

function contentOf(opened: OpenedExecution, inspectsLocalData: boolean): Opening {
  const { execution } = opened;
  const preserved = execution._local_preserved_answers;
  if (inspectsLocalData && preserved) {
    return { kind: 'form', opened: { ...opened, execution: { ...execution, respostas: preserved } } };
  }
  return execution._db_first_unavailable ? { kind: 'sentWithoutContent' } : { kind: 'form', opened };
}
