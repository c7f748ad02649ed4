/** Ends the execution: by finishing it, or by cancelling it on the server. */
import { unlessStopped } from '../../core/widgets/loading/unlessStopped';
import { forgetPage } from '../leaving/rememberedPage';
import { resultPath } from '../leaving/resultPath';
import type { Acting } from '../opened/Acting';
import type { RunnerHands } from '../opened/runnerHands';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { Ending } from '../state/runnerState';

export class Finishing {
  constructor(
    private readonly hands: RunnerHands,
    private readonly acting: Acting,
  ) {}

  request(schedules?: ChosenSchedule[]): Promise<void> {
    const { hands } = this;
    hands.store.tell({ type: 'schedulesProposed', proposals: [] });
    const road = hands.road();
    const finish = (signal: AbortSignal) => road.finish(hands, { signal, schedules });
    const act = () => this.acting.run('finish', finish, { needsServer: road.needsServer });
    return road.needsServer ? this.wish({ kind: 'finish' }, act) : act();
  }

  /** Remembered with the form until the server has responded: the app may end before, and the line be far away. */
  private async wish(ending: Ending, act: () => Promise<void>): Promise<void> {
    const { store } = this.hands;
    if (store.read().action) return;
    store.tell({ type: 'endingWished', ending });
    await act();
    store.tell({ type: 'endingWished', ending: null });
  }

  /** The worker would rather go on than wait for the last photos, or for the server. */
  continueFilling(): void {
    this.acting.stopWaiting();
    this.hands.store.tell({ type: 'finishPaused' });
  }

  /** Whoever leaves while the finish waits for the connection may take it for done; the next visit offers it again. */
  leave(): void {
    const { store, world } = this.hands;
    const { action, awaitsConnection } = store.read();
    if (action === 'finish' && awaitsConnection) {
      world.stage.fail(
        `Sem conexão, o pedido para finalizar não foi enviado. Abra ${world.theExecution()} novamente, com internet, para finalizar.`,
      );
    }
    // whoever left while the last photos were sent may want to change something yet
    this.continueFilling();
  }

  /** Whoever stops waiting for it is free at once, even with the request on its way. */
  cancel(reason: string): Promise<void> {
    return this.wish({ kind: 'cancel', reason }, () => this.cancelWherever(reason));
  }

  private async cancelWherever(reason: string): Promise<void> {
    const { hands, acting } = this;
    const { cancelHere } = hands.road();
    if (!cancelHere) return this.cancelThere(hands.world.executionId, reason);
    let serverId = null as string | null;
    await acting.run('cancel', async (signal) => {
      serverId = (await unlessStopped(cancelHere(hands, signal), signal)) ?? null;
    });
    if (serverId) await this.cancelThere(serverId, reason);
  }

  private cancelThere(executionId: string, reason: string): Promise<void> {
    // a failure after the worker has stopped waiting changes nothing for them, who go on filling
    const work = (signal: AbortSignal) =>
      unlessStopped(this.cancelOnServer(executionId, reason.trim(), signal), signal);
    return this.acting.run('cancel', work, { needsServer: true });
  }

  private async cancelOnServer(executionId: string, reason: string, signal: AbortSignal): Promise<void> {
    const { world, memory } = this.hands;
    const { identity, returnTo } = world;
    // a request that is still held up on a dead line must not end what the worker goes on filling
    await world.server.cancel(executionId, reason, signal).catch(async (failure) => {
      // it may have arrived although its response was lost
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
