import type { RunnerServices } from '../opened/runnerServices';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import { runAutomaticSave, saveTypedAnswers } from './automaticSaves';
import { type RecoveryRecord, withoutRecoveryEntries } from './DraftRecovery';
import { restoreSignatures } from './signatureRecovery';

/**
 * Restores entries that were unsaved when the form was last open. Returns false while the vault is closed: the
 * execution must not be finished then, as it would lack these entries.
 */
export async function restoreUnsavedEntries(services: RunnerServices): Promise<boolean> {
  const { store, recovery, media } = services;
  // the outbox may hold newer answers, so it is read first
  const isRead =
    store.getState().operationsLoaded &&
    (await recovery.restoreStoredEntries((work) => restoreEntriesIntoForm(services, work)));
  if (!isRead) return false;
  return recovery.files.restoreFiles((questionId, file) => {
    const question = questionsIn(store.getState().sections).find(({ id }) => id === questionId);
    if (!question) return;
    store.dispatch({ type: 'filesPicked', questionId, files: [file] });
    void media.saveFiles(question, [file]);
  });
}

function restoreEntriesIntoForm(services: RunnerServices, recalled: RecoveryRecord): void {
  const { store, deps, recovery, observation } = services;
  const { canRespond } = deps.rights;
  const work = withoutRecoveryEntries(recalled, recovery.newerKeys);
  // without the right to answer, only the final observation is restored, as the worker may still be allowed to finish
  const { [FINAL_OBSERVATION]: remark } = work.entries;
  const entries = canRespond ? work.entries : remark && { [FINAL_OBSERVATION]: remark };
  store.dispatch({ type: 'workRecalled', work: { ...work, entries: entries ?? {} } });
  if (!canRespond) return;

  restoreSignatures(services, work.signatures);
  recovery.files.addFilesToRestore(work.files ?? {});
  if (remark) observation.saveFinalObservation().catch(() => {});
  runAutomaticSave(services, saveTypedAnswers).catch(() => {});
}
