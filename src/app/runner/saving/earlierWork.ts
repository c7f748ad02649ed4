import type { RunnerServices } from '../opened/runnerServices';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import { type RememberedWork, withoutKeys } from './DraftRecovery';
import { storeSignatures } from './rememberedSignatures';
import { saveUnsaved, saveWaiting } from './waitingSaves';

/**
 * Puts back into the form what an earlier visit had entered and not stored. Returns whether all of it is back, which a
 * phone that is locked, or busy, keeps one waiting for. Who finishes before would lose it.
 */
export async function takeUpEarlierWork(services: RunnerServices): Promise<boolean> {
  const { store, recovery, media } = services;
  // the outbox may know better what is stored
  const isRead = store.read().operationsLoaded && (await recovery.recall((work) => putBack(services, work)));
  if (!isRead) return false;
  return recovery.files.recall((questionId, file) => {
    const question = questionsIn(store.read().sections).find(({ id }) => id === questionId);
    if (!question) return;
    store.dispatch({ type: 'filesPicked', questionId, files: [file] });
    void media.keepFiles(question, [file]);
  });
}

function putBack(services: RunnerServices, recalled: RememberedWork): void {
  const { store, deps, recovery, observation } = services;
  const { canRespond } = deps.rights;
  const work = withoutKeys(recalled, recovery.enteredSince);
  // the right to answer was taken away, but perhaps not the one to finish: what can't be sent must not seem to be
  const { [FINAL_OBSERVATION]: remark } = work.entries;
  const entries = canRespond ? work.entries : remark && { [FINAL_OBSERVATION]: remark };
  store.dispatch({ type: 'workRecalled', work: { ...work, entries: entries ?? {} } });
  if (!canRespond) return;

  storeSignatures(services, work.signatures);
  recovery.files.expect(work.files ?? {});
  if (remark) observation.save().catch(() => {});
  saveWaiting(services, saveUnsaved).catch(() => {});
}
