import type { RunnerHands } from '../opened/runnerHands';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import { storeSignatures } from './rememberedSignatures';
import { type RememberedWork, withoutKeys } from './WorkMemory';
import { saveUnsaved, saveWaiting } from './waitingSaves';

/**
 * Puts back into the form what an earlier visit had entered and not stored. Returns whether all of it is back, which a
 * phone that is locked, or busy, keeps one waiting for. Who finishes before would lose it.
 */
export async function takeUpEarlierWork(hands: RunnerHands): Promise<boolean> {
  const { store, memory, media } = hands;
  // the outbox may know better what is stored
  const isRead = store.read().operationsLoaded && (await memory.recall((work) => putBack(hands, work)));
  if (!isRead) return false;
  return memory.files.recall((questionId, file) => {
    const question = questionsIn(store.read().sections).find(({ id }) => id === questionId);
    if (!question) return;
    store.tell({ type: 'filesPicked', questionId, files: [file] });
    void media.keepFiles(question, [file]);
  });
}

function putBack(hands: RunnerHands, recalled: RememberedWork): void {
  const { store, world, memory, observation } = hands;
  const { canRespond } = world.rights;
  const work = withoutKeys(recalled, memory.enteredSince);
  // the right to answer was taken away, but perhaps not the one to finish: what can't be sent must not seem to be
  const { [FINAL_OBSERVATION]: remark } = work.entries;
  const entries = canRespond ? work.entries : remark && { [FINAL_OBSERVATION]: remark };
  store.tell({ type: 'workRecalled', work: { ...work, entries: entries ?? {} } });
  if (!canRespond) return;

  storeSignatures(hands, work.signatures);
  memory.files.expect(work.files ?? {});
  if (remark) observation.save().catch(() => {});
  saveWaiting(hands, saveUnsaved).catch(() => {});
}
