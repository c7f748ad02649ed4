/** What stands on the screen and in no store, although it was to be saved. */
import { isVaultLockError } from '../../../../form/failureCodes';
import type { RunnerDeps } from '../../opened/runnerDeps';
import {
  isAnswerSaved,
  isPermanentRefusal,
  isValidationRefusal,
  listFailedSaves,
  unconfirmedSavesText,
  unsavedEntriesText,
} from '../../saving/saveFailures';
import { hasFillingEnded, isEditable, isSavedOnPhone, unconfirmedOperations } from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { unsavedQuestionIds } from '../../state/unsavedDrafts';
import { entriesLostIfAppEnds } from '../../state/unsavedEntries';
import { howTakenBack } from './serverState';

type Deps = Pick<RunnerDeps, 'isInAndroidApp' | 'rights' | 'theExecution'>;

const DANGER = 'Não feche o aplicativo.';
const NO_COPY = new Error('Ainda não há cópia neste aparelho.');
const KEPT = 'Há uma cópia neste aparelho.';

/** Each question by name with the reason, and whether the entries outlive the app. Empty when all is well. */
export function unsavedNotice(state: RunnerState, deps: Deps): string {
  // a vault that is only locked takes nothing away
  const isTaken = !isEditable({ ...state, availability: null }, deps.rights);
  const atRisk = isTaken ? [] : unstoredAtRisk(state);
  const failures = new Map([
    ...(isTaken ? keptOut(state) : atRisk).map((key) => [key, NO_COPY] as [string, unknown]),
    ...listFailedSaves(state),
  ]);
  if (failures.size === 0) return '';
  const isWaiting = [...failures.values()].some(
    (each) => !isValidationRefusal(each) && !isPermanentRefusal(each),
  );
  const isKept = deps.isInAndroidApp && !isTaken && isWaiting && atRisk.length === 0;
  const text = unsavedEntriesText({ ...state, saves: { ...state.saves, failures } }, [...failures.keys()], {
    cause: isTaken ? (howTakenBack(state) ?? `Não é mais possível preencher ${deps.theExecution()}.`) : '',
    aside: isKept ? KEPT : '',
  });
  return atRisk.length > 0 ? `${DANGER} ${text}` : text;
}

/** What the phone keeps by itself waits for no server. */
export const unconfirmedNotice = (state: RunnerState): string =>
  isSavedOnPhone(state) ? '' : unconfirmedSavesText(state);

/** Whether the worker mends it by opening the phone's vault. */
export const isUnlockWanted = (state: RunnerState): boolean =>
  unstoredAtRisk(state).length > 0 || listFailedSaves(state).some(([, failure]) => isVaultLockError(failure));

const unstoredAtRisk = (state: RunnerState) =>
  entriesLostIfAppEnds(state).filter((key) => !isAnswerSaved(state, key));

/** Also what the outbox had taken, but the server hasn't. */
function keptOut(state: RunnerState): string[] {
  // a notice says what has become of those that came too late
  const queued = hasFillingEnded(state) ? [] : unconfirmedOperations(state);
  return [...unsavedQuestionIds(state), ...queued.map(({ question_id }) => question_id)];
}
