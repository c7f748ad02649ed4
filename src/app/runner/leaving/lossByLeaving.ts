/**
 * What this device remembers waits for the next visit, so nobody is asked about it on leaving. What the server will
 * never take, photos that could not be stored, and in a browser all that isn't saved, would be lost.
 */
import { UnkeptFiles } from '../finishing/flushBarrier';
import type { RunnerHands } from '../opened/runnerHands';
import { failureSentence } from '../saving/failureSentence';
import { readSignatures } from '../saving/rememberedSignatures';
import { isRefusedForGood, unsavedText } from '../saving/saveFailures';
import { FINAL_OBSERVATION, questionsIn, type RunnerState, signatureKey } from '../state/runnerState';
import { isTypedUnsaved, isUnkept } from '../state/unsavedDrafts';
import { unstoredWork } from '../state/unstoredWork';

export interface Loss {
  /** As the saves are called. */
  keys: string[];
  reason: string;
}

/** Null when nothing would be lost although not everything could be stored, because of `failure`. */
export async function lossByLeaving(hands: RunnerHands, failure: unknown): Promise<Loss | null> {
  const isSafe = await keepSafe(hands);
  const state = hands.store.read();
  const unsaved = unsavedKeys(state);
  const keys = isSafe ? unsaved.filter((key) => isRefusedForGood(state.saves.failures.get(key))) : unsaved;
  const isFileLost = failure instanceof UnkeptFiles;
  if (isSafe && !isFileLost && keys.length === 0) return null;
  const reasons = [isFileLost && failure.message, unsavedText(state, keys)].filter(Boolean);
  return { keys, reason: reasons.join(' ') || failureSentence(failure) };
}

/** Whether the next visit would find everything, also what has not been stored yet. */
export async function isAllRemembered(hands: RunnerHands): Promise<boolean> {
  const { drafts, media } = hands.store.read();
  const hasFiles =
    media.captures.length > 0 || Object.values(drafts).some(({ files }) => files.some(isUnkept));
  return !hasFiles && (await lossByLeaving(hands, null)) === null;
}

async function keepSafe(hands: RunnerHands): Promise<boolean> {
  const signatures = await readSignatures(hands);
  return hands.memory.keepSafe({ ...unstoredWork(hands.store.read()), signatures });
}

function unsavedKeys(state: RunnerState): string[] {
  const typed = questionsIn(state.sections).flatMap(({ id }) => (isTypedUnsaved(state, id) ? id : []));
  return [...new Set([...typed, ...state.saves.failures.keys()])];
}

/** The worker leaves without them: the next visit must not find them either. */
export async function giveUp(hands: RunnerHands, keys: readonly string[]): Promise<void> {
  const { store, signatures } = hands;
  const { sections, execution } = store.read();
  for (const { id } of questionsIn(sections)) {
    if (keys.includes(id)) store.tell({ type: 'draftWithdrawn', questionId: id });
    if (!keys.includes(signatureKey(id))) continue;
    signatures.unsaved.delete(id);
    store.tell({ type: 'saveHeldBack', key: signatureKey(id) });
  }
  if (keys.includes(FINAL_OBSERVATION)) {
    store.tell({ type: 'finalObservationTyped', text: execution.observacao_final ?? '' });
    store.tell({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
  }
  await keepSafe(hands);
}
