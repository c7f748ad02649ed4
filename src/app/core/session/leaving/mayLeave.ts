/**
 * Asked before a person leaves their session or their Portal by a button: work that waits on this device would stay
 * behind. The buttons stand in many places, and one dialog in the frame around the screens asks for all of them.
 */
import { readWorkLeftBehind, type WorkLeftBehind } from '../../../../offline/leftBehind';

interface LeavingQuestion {
  isOpen: boolean;
  work: WorkLeftBehind;
  decide(leaves: boolean): void;
}

let question: LeavingQuestion = { isOpen: false, work: {}, decide() {} };
const listeners = new Set<() => void>();

function show(next: LeavingQuestion): void {
  question = next;
  for (const listener of listeners) listener();
}

export const leavingQuestion = {
  get: () => question,
  subscribe(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

/** False when the person would rather stay. */
export async function mayLeave(): Promise<boolean> {
  // what can't be counted keeps nobody here
  const work = await readWorkLeftBehind().catch((): WorkLeftBehind => ({}));
  // pressed twice, only the last press counts
  question.decide(false);
  if (!Object.values(work).some(Boolean)) return true;
  return new Promise((resolve) => {
    show({
      isOpen: true,
      work,
      decide(leaves) {
        resolve(leaves);
        show({ ...question, isOpen: false });
      },
    });
  });
}
