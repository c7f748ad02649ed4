/** Ends the execution: by finishing it, or by cancelling it on the server. */
import { forgetPage } from '../leaving/rememberedPage';
import { resultPath } from '../leaving/resultPath';
import type { Acting } from '../opened/Acting';
import type { RunnerHands } from '../opened/runnerHands';
import type { ChosenSchedule } from '../opened/runnerServer';

export class Finishing {
  private wait: AbortController | null = null;

  constructor(
    private readonly hands: RunnerHands,
    private readonly acting: Acting,
  ) {}

  request(schedules?: ChosenSchedule[]): Promise<void> {
    const { hands } = this;
    hands.store.tell({ type: 'schedulesProposed', proposals: [] });
    const road = hands.road();
    const finish = () => {
      this.wait = new AbortController();
      return road.finish(hands, { signal: this.wait.signal, schedules });
    };
    return this.acting.run('finish', finish, { needsServer: road.needsServer });
  }

  /** The worker would rather go on filling than wait for the last photos. */
  continueFilling(): void {
    this.wait?.abort();
    this.hands.store.tell({ type: 'finishPaused' });
  }

  cancel(reason: string): Promise<void> {
    const { world, memory } = this.hands;
    const { executionId, identity, returnTo } = world;
    return this.acting.run(
      'cancel',
      async () => {
        await world.server.cancel(executionId, reason.trim()).catch(async (failure) => {
          // it may have arrived although its answer was lost
          const present = await world.server.structure(executionId).catch(() => null);
          if (present?.execution.status !== 'CANCELADA') throw failure;
        });
        forgetPage(executionId);
        memory.forget();
        if (identity) await world.reconcileCancelled(identity, executionId);
        world.cache.executionChanged();
        world.stage.leaveTo(resultPath(executionId, returnTo), { returnTo });
      },
      { needsServer: true },
    );
  }
}
