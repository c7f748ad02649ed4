/** Describes answers that could not be saved and are only on the screen. */
import { isVaultLockedError } from '../../../../form/failureCodes';
import type { RunnerDeps } from '../../opened/runnerDeps';
import {
  isAnswerSaved,
  isPermanentRefusal,
  isValidationRefusal,
  listFailedSaves,
  unconfirmedSavesText,
  unsavedEntriesText,
} from '../../saving/saveFailures';
import {
  hasFillingEnded,
  isEditable,
  isSavedOnPhone,
  listUnconfirmedOperations,
} from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { getUnsavedQuestionIds } from '../../state/unsavedDrafts';
import { listEntriesLostIfAppEnds } from '../../state/unsavedEntries';
import { executionEndedOnServerText } from './serverConflictNotice';

type Deps = Pick<RunnerDeps, 'isInAndroidApp' | 'rights' | 'theExecution'>;

const DANGER = 'Não feche o aplicativo.';
const NO_COPY = new Error('Ainda não há cópia neste aparelho.');
const KEPT = 'Há uma cópia neste aparelho.';

/** Names each unsaved question with the reason, and says whether this device has a copy. Empty if all are saved. */
export function unsavedAnswersText(state: RunnerState, deps: Deps): string {
  // a locked vault doesn't make the form read-only
  const isReadOnly = !isEditable({ ...state, availability: null }, deps.rights);
  const atRisk = isReadOnly ? [] : listEntriesWithoutRecoveryCopy(state);
  const failures = new Map([
    ...(isReadOnly ? listUnsendableAnswers(state) : atRisk).map((key) => [key, NO_COPY] as [string, unknown]),
    ...listFailedSaves(state),
  ]);
  if (failures.size === 0) return '';
  const isWaiting = [...failures.values()].some(
    (each) => !isValidationRefusal(each) && !isPermanentRefusal(each),
  );
  const isKept = deps.isInAndroidApp && !isReadOnly && isWaiting && atRisk.length === 0;
  const text = unsavedEntriesText({ ...state, saves: { ...state.saves, failures } }, [...failures.keys()], {
    cause: isReadOnly
      ? (executionEndedOnServerText(state) ?? `Não é mais possível preencher ${deps.theExecution()}.`)
      : '',
    aside: isKept ? KEPT : '',
  });
  return atRisk.length > 0 ? `${DANGER} ${text}` : text;
}

/** Names answers that the server hasn't confirmed for a long time; empty if the phone stores the execution. */
export const unconfirmedAnswersText = (state: RunnerState): string =>
  isSavedOnPhone(state) ? '' : unconfirmedSavesText(state);

/** Whether unlocking the vault would let unsaved answers be stored. */
export const shouldOfferVaultUnlock = (state: RunnerState): boolean =>
  listEntriesWithoutRecoveryCopy(state).length > 0 ||
  listFailedSaves(state).some(([, failure]) => isVaultLockedError(failure));

const listEntriesWithoutRecoveryCopy = (state: RunnerState) =>
  listEntriesLostIfAppEnds(state).filter((key) => !isAnswerSaved(state, key));

/** Lists the questions whose answers can no longer be sent, including those in the outbox. */
function listUnsendableAnswers(state: RunnerState): string[] {
  // another notice explains answers that came too late
  const queued = hasFillingEnded(state) ? [] : listUnconfirmedOperations(state);
  return [...getUnsavedQuestionIds(state), ...queued.map(({ question_id }) => question_id)];
}
