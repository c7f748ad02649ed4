import type { ProtectedExitCoordinator } from '../../core/exit/ProtectedExit';
import type { Runner } from '../opened/openExecutionRunner';
import { hasUnsavedWork, isEditable } from '../state/runnerFacts';
import { isFinalObservationUnsaved } from '../state/unsavedEntries';

/**
 * Saves unsaved entries before the user can navigate away. Subscribes to the store without React, as a render would
 * delay the first typed letter. Returns a function that unsubscribes.
 */
export function registerSaveBeforeNavigation(
  { store, deps, pages, recovery }: Runner,
  { registerGuard }: Pick<ProtectedExitCoordinator, 'registerGuard'>,
): () => void {
  let release: (() => void) | null = null;
  const removeGuard = () => {
    release?.();
    release = null;
  };
  const updateGuard = () => {
    const state = store.getState();
    // the final observation is sent only with the finish, and browsers forget it when the tab closes
    const isRemarkAtRisk = isFinalObservationUnsaved(state) && !(deps.isInAndroidApp && state.canRecover);
    // a finished form stays on the screen until the next one has loaded, and needs no guard
    const isOpen = !recovery.isDiscarded && isEditable(state, deps.rights);
    const isNeeded = isOpen && (state.isLeaving || hasUnsavedWork(state) || isRemarkAtRisk);
    if (!isNeeded) removeGuard();
    else release ??= registerGuard(deps.executionId, (navigation) => void pages.saveFormAndLeave(navigation));
  };
  updateGuard();
  const stop = store.subscribe(updateGuard);
  return () => {
    stop();
    removeGuard();
  };
}
