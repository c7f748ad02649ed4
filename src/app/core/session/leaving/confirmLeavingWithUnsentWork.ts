/**
 * Asks for confirmation before a logout or change of Portal if this device holds unsent work. All screens share one
 * dialog.
 */
import { countUnsentWork, type UnsentCounts } from '../../../../offline/unsentCounts';

interface UnsentWorkDialogState {
  isOpen: boolean;
  work: UnsentCounts;
  decide(leaves: boolean): void;
}

let dialogState: UnsentWorkDialogState = { isOpen: false, work: {}, decide() {} };
const listeners = new Set<() => void>();

function updateUnsentWorkDialog(next: UnsentWorkDialogState): void {
  dialogState = next;
  for (const listener of listeners) listener();
}

export const unsentWorkDialogState = {
  get: () => dialogState,
  subscribeToUnsentWorkDialog(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

/** Resolves to false if the user decides to stay. */
export async function confirmLeavingWithUnsentWork(): Promise<boolean> {
  // if the unsent work can't be counted, the user may leave
  const work = await countUnsentWork().catch((): UnsentCounts => ({}));
  // if the button was pressed twice, only the last press counts
  dialogState.decide(false);
  if (!Object.values(work).some(Boolean)) return true;
  return new Promise((resolve) => {
    updateUnsentWorkDialog({
      isOpen: true,
      work,
      decide(leaves) {
        resolve(leaves);
        updateUnsentWorkDialog({ ...dialogState, isOpen: false });
      },
    });
  });
}
