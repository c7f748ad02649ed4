/**
 * Keeps unsaved answers on this device, restores them when the form is opened again, and saves them once that is
 * possible.
 */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import {
  discardInvalidDraftsOfHiddenQuestions,
  saveAllUnsavedEntries,
} from '../finishing/saveAllUnsavedEntries';
import type { RunnerServices } from '../opened/runnerServices';
import { getSaveProgress } from '../state/runnerFacts';
import type { RunnerEvent } from '../state/runnerReducer';
import { FINAL_OBSERVATION } from '../state/runnerState';
import { collectUnsavedEntries } from '../state/unsavedEntries';
import { retryTransientFailures, runAutomaticSave } from './automaticSaves';
import type { RecoveryRecord } from './DraftRecovery';
import { restoreUnsavedEntries } from './restoreUnsavedEntries';
import { retryFailedSaves } from './retryFailedSaves';
import { listUnsavedSignatures } from './signatureRecovery';

/** Debounce in milliseconds after the last keystroke: a write on each one would cost too much. */
const DEBOUNCE = 800;
/** Longest delay in milliseconds after the first keystroke, for workers who type without a pause. */
const MAX_DEBOUNCE = 1800;

const STORED_AT_ONCE: readonly RunnerEvent['type'][] = [
  'answerSaved',
  'fileChanged',
  'fileDropped',
  'endingWished',
  'rivalSettled',
];

/** Restores the stored entries, then stores new ones as they are typed. Returns the function that stops this. */
export function startAnswerRecovery(services: RunnerServices): () => void {
  const { store, deps, recovery, strategy } = services;
  // errors are ignored, as the screen already shows what can't be saved
  const send = () => void runAutomaticSave(services, saveAllSections).catch(() => {});
  const retryFailed = () => void runAutomaticSave(services, retryTransientFailures).catch(() => {});

  const restoreEntries = () => restoreUnsavedEntries(services);
  void restoreEntries();
  // if the worker has no right to answer, the stored entries are kept until the right is granted again
  if (!deps.rights.canRespond) return store.subscribe(() => void restoreEntries());

  const storeRecord = () => {
    void recovery.storeRecoveryRecord(buildRecoveryRecord(services, storeRecord)).then((isSafe) => {
      const isAllSafe = isSafe && !recovery.files.hasFailedFileCopies;
      if (deps.isInAndroidApp) store.dispatch({ type: 'workRemembered', isSafe: isAllSafe });
    });
  };
  let debounceTimer: ReturnType<typeof setTimeout> | undefined;
  let debounceStart = 0;
  const storeAfterDebounce = () => {
    debounceTimer = undefined;
    discardInvalidDraftsOfHiddenQuestions(services);
    storeRecord();
  };
  const onRunnerEvent = (event: RunnerEvent) => {
    const { type } = event;
    if (type === 'answerSaved') recovery.newerKeys.add(event.questionId);
    if (type === 'mediaSaved') recovery.newerKeys.add(event.key);
    if (type === 'finalObservationTyped') recovery.newerKeys.add(FINAL_OBSERVATION);
    void restoreEntries();
    // stored before an answer is sent: if the app ends before the response, the next start recognises the answer on the
    // server as the worker's own
    if (STORED_AT_ONCE.includes(type) || (type === 'answerSent' && strategy().needsServer)) storeRecord();
    // only keystrokes restart the debounce, as other events may come without a pause, for example during a download
    if (debounceTimer !== undefined && type !== 'draftEdited') return;
    if (debounceTimer === undefined) debounceStart = performance.now();
    clearTimeout(debounceTimer);
    debounceTimer = setTimeout(
      storeAfterDebounce,
      Math.min(DEBOUNCE, debounceStart + MAX_DEBOUNCE - performance.now()),
    );
  };
  let { answers } = store.getState();
  /** Retries failed saves after a successful one, which shows that the vault is open again. */
  const onStored = () => {
    const state = store.getState();
    if (state.answers === answers) return;
    answers = state.answers;
    if (!strategy().needsServer && getSaveProgress(state) === 'error') send();
  };
  // a phone may end the app as soon as it is hidden
  const onVisibility = () => {
    if (!document.hidden) return;
    storeRecord();
    send();
  };
  const onUnlocked = () => {
    void restoreEntries().then(storeRecord);
    send();
  };
  const unsubscribers = [
    store.subscribe(onRunnerEvent),
    store.subscribe(onStored),
    retryFailedSaves(store, retryFailed),
    deps.onConnectionChange(send),
  ];
  window.addEventListener(VAULT_UNLOCKED_EVENT, onUnlocked);
  window.addEventListener('pagehide', storeRecord);
  document.addEventListener('visibilitychange', onVisibility);
  return () => {
    for (const end of unsubscribers) end();
    window.removeEventListener(VAULT_UNLOCKED_EVENT, onUnlocked);
    window.removeEventListener('pagehide', storeRecord);
    document.removeEventListener('visibilitychange', onVisibility);
    clearTimeout(debounceTimer);
    // closed executions can't be filled, so their entries are discarded
    if (isOpenExecutionStatus(store.getState().status)) storeRecord();
    else recovery.discardRecoveryRecord();
  };
}

/** Signature images are read asynchronously. `onRead` is called after each, and the next record includes it. */
export const buildRecoveryRecord = (services: RunnerServices, onRead: () => void): RecoveryRecord => ({
  ...collectUnsavedEntries(services.store.getState()),
  signatures: listUnsavedSignatures(services, onRead),
  files: services.recovery.files.copyFilesForRecovery(services.media.listUnstoredFiles(), onRead),
});

const saveAllSections = (services: RunnerServices) =>
  saveAllUnsavedEntries(services, services.store.getState().sections);
