/**
 * Finds out what would be lost on leaving, so that the worker is asked only about that: answers that the server will
 * never accept, photos that this device can't restore, and in a browser everything unsaved.
 */
import { UnstoredFilesError } from '../finishing/saveAllUnsavedEntries';
import type { OpenForm } from '../opened/openForm';
import type { RunnerServices } from '../opened/runnerServices';
import { buildRecoveryRecord } from '../saving/answerRecovery';
import { formatFailure } from '../saving/formatFailure';
import { isPermanentRefusal, unsavedEntriesText } from '../saving/saveFailures';
import { preloadSignatures } from '../saving/signatureRecovery';
import { FINAL_OBSERVATION, questionsIn, signatureSaveKey } from '../state/runnerState';
import { hasUnsavedInput, listUnsavedFiles } from '../state/unsavedDrafts';
import { isFinalObservationUnsaved } from '../state/unsavedEntries';

export interface DataLoss {
  /** Question ids and other keys of failed saves, and the ids of photos and files. */
  keys: string[];
  reason: string;
}

/** Returns null if all unsaved entries can be restored later. `failure` is why they could not be saved. */
export async function findDataLossOnLeaving(
  services: RunnerServices,
  failure: unknown,
): Promise<DataLoss | null> {
  const isSafe = await storeEntriesForRecovery(services);
  const state = services.store.getState();
  const unsaved = listUnsavedEntryKeys(services);
  const keys = isSafe ? unsaved.filter((key) => isPermanentRefusal(state.saves.failures.get(key))) : unsaved;
  const unkept = failure instanceof UnstoredFilesError ? listUnsavedFiles(state).map(({ id }) => id) : [];
  const files = unkept.filter((id) => !isSafe || !services.recovery.files.hasRecoveryCopy(id));
  if (isSafe && files.length === 0 && keys.length === 0) return null;
  const reasons = [files.length > 0 && formatFailure(failure), unsavedEntriesText(state, keys)].filter(
    Boolean,
  );
  return { keys: [...keys, ...files], reason: reasons.join(' ') || formatFailure(failure) };
}

/** Whether the reopened form could restore all unsaved entries. */
export async function canRestoreAllUnsavedEntries(services: RunnerServices): Promise<boolean> {
  const state = services.store.getState();
  const hasFiles = state.media.captures.length > 0 || listUnsavedFiles(state).length > 0;
  return !hasFiles && (await findDataLossOnLeaving(services, null)) === null;
}

async function storeEntriesForRecovery(services: RunnerServices): Promise<boolean> {
  const { recovery } = services;
  await preloadSignatures(services);
  const isSafe = recovery.storeRecoveryRecord(buildRecoveryRecord(services, () => {}));
  if (!recovery.files.runningCopy) return isSafe;
  // repeats this after each copied photo, to add it to the recovery record and copy the next
  await recovery.files.runningCopy;
  return storeEntriesForRecovery(services);
}

function listUnsavedEntryKeys({ store, deps }: OpenForm): string[] {
  const state = store.getState();
  const typed = questionsIn(state.sections).flatMap(({ id }) => (hasUnsavedInput(state, id) ? id : []));
  // browsers restore the final observation in the same tab, so it isn't lost there
  const remark = deps.isInAndroidApp && isFinalObservationUnsaved(state) ? [FINAL_OBSERVATION] : [];
  return [...new Set([...typed, ...state.saves.failures.keys(), ...remark])];
}

/** Discards the entries with these keys, so that the reopened form doesn't restore them. */
export async function discardUnsavedEntries(
  services: RunnerServices,
  keys: readonly string[],
): Promise<void> {
  const { store, signatures, phoneMedia } = services;
  const { sections, execution, drafts, media } = store.getState();
  // also discards camera photos, which the reopened form would recover
  for (const capture of media.captures)
    if (keys.includes(capture.id)) void phoneMedia.discardCameraPhoto(capture);
  for (const { id } of questionsIn(sections)) {
    if (keys.includes(id)) store.dispatch({ type: 'draftWithdrawn', questionId: id });
    for (const { id: fileId } of drafts[id]?.files ?? []) {
      if (keys.includes(fileId)) store.dispatch({ type: 'fileDropped', questionId: id, fileId });
    }
    if (!keys.includes(signatureSaveKey(id))) continue;
    signatures.unsaved.delete(id);
    store.dispatch({ type: 'saveHeldBack', key: signatureSaveKey(id) });
  }
  if (keys.includes(FINAL_OBSERVATION)) {
    store.dispatch({ type: 'finalObservationTyped', text: execution.observacao_final ?? '' });
    store.dispatch({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
  }
  await storeEntriesForRecovery(services);
}
