/**
 * Asks the user before unsaved edits are lost by leaving a screen. Buttons and links navigate through
 * `requestProtectedExit`. To go back in the browser's history, call `navigate(-1)` directly: `useBlocker` intercepts
 * it, and with both the user would be asked twice.
 */
import { notifyManager } from '@tanstack/react-query';
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { useBlocker } from 'react-router';
import { isFieldInUse, subscribeToFieldBlur } from './fieldInUse';

export type Navigation = () => unknown;
/** Decides about a navigation that the user has requested: runs it at once, after a question, or not at all. */
type ExitGuard = (navigation: Navigation) => void;

export interface ProtectedExitCoordinator {
  /**
   * Adds a guard. Only the newest guard decides about a navigation. The browser also asks before it closes the page,
   * unless `isOff` returns true. Returns a function that removes the guard.
   */
  registerGuard(key: string, guard: ExitGuard, isOff?: () => boolean): () => void;
  requestProtectedExit(navigation: Navigation): void;
  /**
   * If a field is in use or edits are unsaved, stores `work` for later and returns true. Otherwise returns false, and
   * the caller must do the work itself.
   */
  postponeWhileEditing(work: () => void): boolean;
  /** Starts the postponed work once no button is held down, unless a field is in use or edits are unsaved. */
  resume(): void;
}

/** `guards` are in the order of their registration, the newest last. */
function createProtectedExitCoordinator(guards: Map<string, ExitGuard>): ProtectedExitCoordinator {
  const postponed = new Set<() => void>();
  const isEditing = () => guards.size > 0 || isFieldInUse();
  function runIfNotEditing() {
    if (isEditing()) return;
    const works = [...postponed];
    postponed.clear();
    for (const work of works) work();
  }
  // runs after the end of the touch, as the user may be moving from one field to the next
  const resume = () => notifyManager.schedule(runIfNotEditing);
  return {
    resume,
    registerGuard(key, guard, isOff = () => false) {
      const confirmPageClose = (event: BeforeUnloadEvent) => {
        if (!isOff()) event.preventDefault();
      };
      guards.delete(key);
      guards.set(key, guard);
      window.addEventListener('beforeunload', confirmPageClose);
      return () => {
        guards.delete(key);
        window.removeEventListener('beforeunload', confirmPageClose);
        resume();
      };
    },
    requestProtectedExit(navigation) {
      const newest = [...guards.values()].at(-1);
      if (newest) newest(navigation);
      else navigation();
    },
    postponeWhileEditing(work) {
      if (!isEditing()) return false;
      postponed.add(work);
      return true;
    },
  };
}

/**
 * Returns the same path for all tabs of the profile: each has its own address, but they share one screen and its edits.
 */
const screenPathOf = ({ pathname }: { pathname: string }) => pathname.replace(/^(\/meu-perfil)\/.*/, '$1');

const ProtectedExitContext = createContext<ProtectedExitCoordinator | null>(null);

export function ProtectedExitProvider({ children }: { children: ReactNode }) {
  const [guards] = useState(() => new Map<string, ExitGuard>());
  const [coordinator] = useState(() => createProtectedExitCoordinator(guards));

  const historyStep = useBlocker(
    ({ historyAction, currentLocation, nextLocation }) =>
      historyAction === 'POP' &&
      guards.size > 0 &&
      screenPathOf(nextLocation) !== screenPathOf(currentLocation),
  );
  useEffect(() => {
    if (historyStep.state === 'blocked') coordinator.requestProtectedExit(historyStep.proceed);
  }, [historyStep, coordinator]);

  useEffect(() => subscribeToFieldBlur(coordinator.resume), [coordinator]);

  return <ProtectedExitContext value={coordinator}>{children}</ProtectedExitContext>;
}

export function useProtectedExitCoordinator(): ProtectedExitCoordinator {
  const coordinator = useContext(ProtectedExitContext);
  if (!coordinator) {
    throw new Error('useProtectedExitCoordinator must be used inside ProtectedExitProvider');
  }
  return coordinator;
}
