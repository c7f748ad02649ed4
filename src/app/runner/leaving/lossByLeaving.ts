/**
 * What this device remembers waits for the next visit, so nobody is asked about it on leaving. What the server will
 * never take, photos that could be neither stored nor copied, and in a browser all that isn't saved, would be lost.
 */
import { UnkeptFiles } from '../finishing/flushBarrier';
import type { RunnerServices } from '../opened/runnerServices';
import { buildRecoveryRecord } from '../saving/answerRecovery';
import { failureSentence } from '../saving/failureSentence';
import { isPermanentRefusal, unsavedEntriesText } from '../saving/saveFailures';
import { preloadSignatures } from '../saving/signatureRecovery';
import { FINAL_OBSERVATION, questionsIn, signatureKey } from '../state/runnerState';
import { hasUnsavedInput, listUnsavedFiles } from '../state/unsavedDrafts';
import { isFinalObservationUnsaved } from '../state/unsavedEntries';

export interface Loss {
  /** As the saves are called; of photos and files, their ids. */
  keys: string[];
  reason: string;
}

/** Null when nothing would be lost although not everything could be stored, because of `failure`. */
export async function lossByLeaving(services: RunnerServices, failure: unknown): Promise<Loss | null> {
  const isSafe = await keepSafe(services);
  const state = services.store.read();
  const unsaved = unsavedKeys(services);
  const keys = isSafe ? unsaved.filter((key) => isPermanentRefusal(state.saves.failures.get(key))) : unsaved;
  const unkept = failure instanceof UnkeptFiles ? listUnsavedFiles(state).map(({ id }) => id) : [];
  const files = unkept.filter((id) => !isSafe || !services.recovery.files.hasCopy(id));
  if (isSafe && files.length === 0 && keys.length === 0) return null;
  const reasons = [files.length > 0 && failureSentence(failure), unsavedEntriesText(state, keys)].filter(
    Boolean,
  );
  return { keys: [...keys, ...files], reason: reasons.join(' ') || failureSentence(failure) };
}

/** Whether the next visit would find everything, also what has not been stored yet. */
export async function isAllRemembered(services: RunnerServices): Promise<boolean> {
  const state = services.store.read();
  const hasFiles = state.media.captures.length > 0 || listUnsavedFiles(state).length > 0;
  return !hasFiles && (await lossByLeaving(services, null)) === null;
}

async function keepSafe(services: RunnerServices): Promise<boolean> {
  const { recovery } = services;
  await preloadSignatures(services);
  const isSafe = recovery.storeRecord(buildRecoveryRecord(services, () => {}));
  if (!recovery.files.runningCopy) return isSafe;
  // the next photo is copied, and this one named, only once it is laid down
  await recovery.files.runningCopy;
  return keepSafe(services);
}

function unsavedKeys({ store, deps }: RunnerServices): string[] {
  const state = store.read();
  const typed = questionsIn(state.sections).flatMap(({ id }) => (hasUnsavedInput(state, id) ? id : []));
  // in a browser it comes back with the tab's next visit
  const remark = deps.isInAndroidApp && isFinalObservationUnsaved(state) ? [FINAL_OBSERVATION] : [];
  return [...new Set([...typed, ...state.saves.failures.keys(), ...remark])];
}

/** The worker leaves without them: the next visit must not find them either. */
export async function giveUp(services: RunnerServices, keys: readonly string[]): Promise<void> {
  const { store, signatures, phoneMedia } = services;
  const { sections, execution, drafts, media } = store.read();
  // the camera would bring them back
  for (const capture of media.captures)
    if (keys.includes(capture.id)) void phoneMedia.discardCapture(capture);
  for (const { id } of questionsIn(sections)) {
    if (keys.includes(id)) store.dispatch({ type: 'draftWithdrawn', questionId: id });
    for (const { id: fileId } of drafts[id]?.files ?? []) {
      if (keys.includes(fileId)) store.dispatch({ type: 'fileDropped', questionId: id, fileId });
    }
    if (!keys.includes(signatureKey(id))) continue;
    signatures.unsaved.delete(id);
    store.dispatch({ type: 'saveHeldBack', key: signatureKey(id) });
  }
  if (keys.includes(FINAL_OBSERVATION)) {
    store.dispatch({ type: 'finalObservationTyped', text: execution.observacao_final ?? '' });
    store.dispatch({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
  }
  await keepSafe(services);
}
