import type { ProtectedExitCoordinator } from '../../core/exit/ProtectedExit';
import type { Runner } from '../opened/openRunner';
import { hasUnsavedWork, isEditable } from '../state/runnerFacts';
import { isFinalObservationUnsaved } from '../state/unsavedEntries';

/**
 * Whoever leaves while something is unsaved has it saved first. This listens by itself: as a part of the screen, it
 * would be drawn before the first letter. Returns the function that ends it.
 */
export function guardExit(
  { store, deps, pages, recovery }: Runner,
  { registerGuard }: Pick<ProtectedExitCoordinator, 'registerGuard'>,
): () => void {
  let release: (() => void) | null = null;
  const end = () => {
    release?.();
    release = null;
  };
  const follow = () => {
    const state = store.read();
    // the server gets the closing remark only with the finish, and a browser forgets it with the tab
    const isRemarkAtRisk = isFinalObservationUnsaved(state) && !(deps.isInAndroidApp && state.canRecover);
    // the form stands until the next screen has come, even when it is finished
    const isOpen = !recovery.isDiscarded && isEditable(state, deps.rights);
    const isNeeded = isOpen && (state.isLeaving || hasUnsavedWork(state) || isRemarkAtRisk);
    if (!isNeeded) end();
    else release ??= registerGuard(deps.executionId, (navigation) => void pages.leave(navigation));
  };
  follow();
  const stop = store.subscribe(follow);
  return () => {
    stop();
    end();
  };
}
