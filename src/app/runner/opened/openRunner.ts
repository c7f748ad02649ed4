/*
 * Builds the objects for filling one execution in the order in which they need each other: the
 * store first, then the hands that act on it, and page turning last, as it takes three of the
 * others. The result holds the hands' own members beside these objects, so callers reach both in
 * one place.
 */
import type { PermissionManner } from '../../core/location/requirement/requirement';
import { Finishing } from '../finishing/Finishing';
import { PageTurning } from '../leaving/PageTurning';
import { resumeAfterReturn, revalidatePosition } from '../start/revalidate';
import { RunnerStore } from '../state/RunnerStore';
import { beginRunner } from '../state/runnerState';
import { ShownState } from '../state/ShownState';
import { Acting } from './Acting';
import { inOneName } from './inOneName';
import { type OpenedExecution, roadOf } from './openedExecution';
import { runnerHands } from './runnerHands';
import type { RunnerWorld } from './runnerWorld';

/** One execution, opened to be filled: its state, and everything that can be done with it. */
export function openRunner(opened: OpenedExecution, surroundings: RunnerWorld, pageIndex = 0) {
  // Remembers the session's owner at this moment, so it must run while the user who opens the
  // execution is signed in. Everything below gets `world`, not `surroundings`.
  const world = inOneName(surroundings);
  const road = roadOf(opened.execution);
  const store = new RunnerStore(
    beginRunner(opened, { hasOutbox: world.identity !== null && road === 'server', pageIndex }),
  );
  const hands = runnerHands(store, world);
  const shown = new ShownState(store);
  const acting = new Acting(store, world);
  const finishing = new Finishing(hands, acting);
  return {
    ...hands,
    shown,
    acting,
    finishing,
    pages: new PageTurning(hands, acting, shown),
    revalidatePosition: (manner: PermissionManner) => revalidatePosition(hands, finishing, manner),
    resumeAfterReturn: () => resumeAfterReturn(hands),
  };
}

export type Runner = ReturnType<typeof openRunner>;
