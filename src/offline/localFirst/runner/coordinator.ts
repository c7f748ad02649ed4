/**
 * Entry point for everything that concerns executions filled on this phone: preparing, reading and filling them, their
 * media, sending and discarding. Screens use it through the outbox, the work package through its own coordinator.
 */
import { ExecutionDiscards } from './discards';
import { ExecutionFilling } from './filling';
import { LocalMedia } from './localMedia';
import { type LocalFirstDeps, LocalWork } from './localWork';
import { ExecutionPreparation } from './preparation';
import { QueueSync } from './queueSync';
import { ExecutionReading } from './reading';

export type LocalFirstRunnerCoordinator = ReturnType<typeof createLocalFirstRunnerCoordinator>;

export function createLocalFirstRunnerCoordinator(
  deps: LocalFirstDeps,
  createQueueSync = (work: LocalWork) => new QueueSync(work),
) {
  const work = new LocalWork(deps);
  const queue = createQueueSync(work);
  const discards = new ExecutionDiscards(work, (identity) => queue.hasActiveSync(identity));
  const reading = new ExecutionReading(work, discards);
  const preparation = new ExecutionPreparation(work, (...settlement) =>
    queue.wasExecutionAcceptedSince(...settlement),
  );
  const filling = new ExecutionFilling(work, reading, preparation, queue);
  const media = new LocalMedia(work);
  return { work, reading, preparation, filling, media, queue, discards };
}
