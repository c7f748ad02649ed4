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

  /** Whoever stops waiting for it is free at once, even with the request on its way. */
  async cancel(reason: string): Promise<void> {
    const { hands, acting } = this;
    const { cancelHere } = hands.road();
    if (!cancelHere) return this.cancelThere(hands.world.executionId, reason);
    let serverId = null as string | null;
    await acting.run('cancel', async () => {
      serverId = await cancelHere(hands);
    });
    if (serverId) await this.cancelThere(serverId, reason);
  }

  private cancelThere(executionId: string, reason: string): Promise<void> {
    const work = (signal: AbortSignal) => {
      const stopped = new Promise((resolve) => signal.addEventListener('abort', resolve, { once: true }));
      // a failure after that changes nothing for the worker, who goes on filling
      return Promise.race([this.cancelOnServer(executionId, reason.trim(), signal), stopped]);
    };
    return this.acting.run('cancel', work, { needsServer: true });
  }

  private async cancelOnServer(executionId: string, reason: string, signal: AbortSignal): Promise<void> {
    const { world, memory } = this.hands;
    const { identity, returnTo } = world;
    await world.server.cancel(executionId, reason).catch(async (failure) => {
      // it may have arrived although its answer was lost
      const present = await world.server.structure(executionId).catch(() => null);
      if (present?.execution.status !== 'CANCELADA') throw failure;
    });
    // what was entered meanwhile stays on the screen, which says what has become of the execution
    const goesOn = signal.aborted;
    if (!goesOn) {
      forgetPage(world.executionId);
      memory.forget();
      if (identity && world.executionId !== executionId) {
        await world.created.forgetCancelledExecution(identity, world.executionId);
      }
    }
    if (identity) await world.reconcileCancelled(identity, executionId);
    world.cache.executionChanged();
    if (goesOn) world.cache.endedElsewhere();
    else world.stage.leaveTo(resultPath(executionId, returnTo), { returnTo });
  }
}
