import type { DraftFile } from '../../../form/filling/answerDraft';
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
  // the outbox may know better what is stored
  return hands.store.read().operationsLoaded && hands.memory.recall((work) => putBack(hands, work));
}

async function putBack(hands: RunnerHands, recalled: RememberedWork): Promise<void> {
  const { store, world, memory, media, observation } = hands;
  const { canRespond } = world.rights;
  const work = withoutKeys(recalled, memory.enteredSince);
  // the right to answer was taken away, but perhaps not the one to finish: what can't be sent must not seem to be
  const { [FINAL_OBSERVATION]: remark } = work.entries;
  const entries = canRespond ? work.entries : remark && { [FINAL_OBSERVATION]: remark };
  store.tell({ type: 'workRecalled', work: { ...work, entries: entries ?? {} } });
  if (!canRespond) return;

  const pick = (questionId: string, file: DraftFile) => {
    const question = questionsIn(store.read().sections).find(({ id }) => id === questionId);
    if (!question) return;
    store.tell({ type: 'filesPicked', questionId, files: [file] });
    void media.keepFiles(question, [file]);
  };
  storeSignatures(hands, work.signatures);
  const files = memory.files.recall(work.files ?? {}, pick).catch(() => {});
  if (remark) observation.save().catch(() => {});
  saveWaiting(hands, saveUnsaved).catch(() => {});
  await files;
}
