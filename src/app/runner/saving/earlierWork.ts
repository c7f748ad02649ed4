import type { RunnerServices } from '../opened/runnerServices';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import { type RememberedWork, withoutKeys } from './DraftRecovery';
import { storeSignatures } from './rememberedSignatures';
import { saveUnsaved, saveWaiting } from './waitingSaves';

/**
 * Restores entries that were unsaved when the form was last open. Returns whether all are back, which needs an open
 * vault: a finish before that would lose the others.
 */
export async function takeUpEarlierWork(services: RunnerServices): Promise<boolean> {
  const { store, recovery, media } = services;
  // the outbox may hold newer answers, so it is read first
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
  // without the right to answer, only the final observation is restored, as the worker may still be allowed to finish
  const { [FINAL_OBSERVATION]: remark } = work.entries;
  const entries = canRespond ? work.entries : remark && { [FINAL_OBSERVATION]: remark };
  store.dispatch({ type: 'workRecalled', work: { ...work, entries: entries ?? {} } });
  if (!canRespond) return;

  storeSignatures(services, work.signatures);
  recovery.files.expect(work.files ?? {});
  if (remark) observation.save().catch(() => {});
  saveWaiting(services, saveUnsaved).catch(() => {});
}
