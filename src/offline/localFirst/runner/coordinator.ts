/**
 * Entry point for everything that concerns executions filled on this phone: preparing, reading and filling them, their
 * media, sending and discarding. Screens use it through the outbox, the work package through its own coordinator.
 */
import { Discards } from './discards';
import { Filling } from './filling';
import { type LocalFirstDeps, LocalWork } from './localWork';
import { MediaCustody } from './mediaCustody';
import { Preparation } from './preparation';
import { QueueSync } from './queueSync';
import { Reading } from './reading';

export type LocalFirstRunnerCoordinator = ReturnType<typeof createLocalFirstRunnerCoordinator>;

export function createLocalFirstRunnerCoordinator(
  deps: LocalFirstDeps,
  createQueue = (work: LocalWork) => new QueueSync(work),
) {
  const work = new LocalWork(deps);
  const queue = createQueue(work);
  const discards = new Discards(work, (identity) => queue.hasActiveSync(identity));
  const reading = new Reading(work, discards);
  const preparation = new Preparation(work, (...settlement) => queue.settledSince(...settlement));
  const filling = new Filling(work, reading, preparation, queue);
  const media = new MediaCustody(work);
  return { work, reading, preparation, filling, media, queue, discards };
}
