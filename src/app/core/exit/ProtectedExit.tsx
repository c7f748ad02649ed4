/**
 * Leaving a screen that holds unsaved edits. Whatever in the program starts a move asks here first, and the
 * newest screen with edits decides. A step back in the browser's history is caught here by itself, so
 * `navigate(-1)` is called directly: asking for it as well would ask the person twice.
 */
import { notifyManager } from '@tanstack/react-query';
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { useBlocker } from 'react-router';
import { followFieldInUse, isFieldInUse } from './fieldInUse';

export type Navigation = () => unknown;
/** Is given the navigation that somebody wants; runs it now, later or never. */
type ExitGuard = (navigation: Navigation) => void;

export interface ProtectedExitCoordinator {
  /**
   * Makes this guard the newest. The browser asks, too, before it closes the page, unless `isOff` returns true. The
   * function that this returns takes the guard away.
   */
  registerGuard(key: string, guard: ExitGuard, isOff?: () => boolean): () => void;
  requestProtectedExit(navigation: Navigation): void;
  /**
   * False when nobody uses a field or has unsaved edits. Otherwise the work is done once the field is left and the last
   * edits are saved or given up.
   */
  postpone(work: () => void): boolean;
  /** Does what was postponed, once no button is held down, unless there is still a reason to wait. */
  resume(): void;
}

/** `guards` holds the newest last. */
function createExitCoordinator(guards: Map<string, ExitGuard>): ProtectedExitCoordinator {
  const postponed = new Set<() => void>();
  const mustWait = () => guards.size > 0 || isFieldInUse();
  function resumeNow() {
    if (mustWait()) return;
    const works = [...postponed];
    postponed.clear();
    for (const work of works) work();
  }
  // the touch that leaves a field is often the beginning of the next answer
  const resume = () => notifyManager.schedule(resumeNow);
  return {
    resume,
    registerGuard(key, guard, isOff = () => false) {
      const holdPage = (event: BeforeUnloadEvent) => {
        if (!isOff()) event.preventDefault();
      };
      guards.delete(key);
      guards.set(key, guard);
      window.addEventListener('beforeunload', holdPage);
      return () => {
        guards.delete(key);
        window.removeEventListener('beforeunload', holdPage);
        resume();
      };
    },
    requestProtectedExit(navigation) {
      const newest = [...guards.values()].at(-1);
      if (newest) newest(navigation);
      else navigation();
    },
    postpone(work) {
      if (!mustWait()) return false;
      postponed.add(work);
      return true;
    },
  };
}

/** The tabs of the profile have addresses of their own, but share one screen, which keeps its edits. */
const screenOf = ({ pathname }: { pathname: string }) => pathname.replace(/^(\/meu-perfil)\/.*/, '$1');

const ProtectedExitContext = createContext<ProtectedExitCoordinator | null>(null);

export function ProtectedExitProvider({ children }: { children: ReactNode }) {
  const [guards] = useState(() => new Map<string, ExitGuard>());
  const [coordinator] = useState(() => createExitCoordinator(guards));

  const historyStep = useBlocker(
    ({ historyAction, currentLocation, nextLocation }) =>
      historyAction === 'POP' && guards.size > 0 && screenOf(nextLocation) !== screenOf(currentLocation),
  );
  useEffect(() => {
    if (historyStep.state === 'blocked') coordinator.requestProtectedExit(historyStep.proceed);
  }, [historyStep, coordinator]);

  useEffect(() => followFieldInUse(coordinator.resume), [coordinator]);

  return <ProtectedExitContext value={coordinator}>{children}</ProtectedExitContext>;
}

export function useProtectedExitCoordinator(): ProtectedExitCoordinator {
  const coordinator = useContext(ProtectedExitContext);
  if (!coordinator) {
    throw new Error('useProtectedExitCoordinator must be used inside ProtectedExitProvider');
  }
  return coordinator;
}
