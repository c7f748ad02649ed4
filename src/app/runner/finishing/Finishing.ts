/** Ends the execution: by finishing it, or by cancelling it on the server. */
import { untilAborted } from '../../core/widgets/loading/untilAborted';
import { forgetPage } from '../leaving/rememberedPage';
import { resultPath } from '../leaving/resultPath';
import type { ActionRunner } from '../opened/ActionRunner';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { RunnerServices } from '../opened/runnerServices';
import type { EndRequest } from '../state/runnerState';

export class Finishing {
  constructor(
    private readonly services: RunnerServices,
    private readonly actions: ActionRunner,
  ) {}

  request(schedules?: ChosenSchedule[]): Promise<void> {
    const { services } = this;
    services.store.dispatch({ type: 'schedulesProposed', proposals: [] });
    const strategy = services.strategy();
    const finish = (signal: AbortSignal) => strategy.finish(services, { signal, schedules });
    const act = () => this.actions.run('finish', finish, { needsServer: strategy.needsServer });
    return strategy.needsServer ? this.wish({ kind: 'finish' }, act) : act();
  }

  /** Remembered with the form until the server has responded: the app may end before, and the line be far away. */
  private async wish(ending: EndRequest, act: () => Promise<void>): Promise<void> {
    const { store } = this.services;
    if (store.read().action) return;
    store.dispatch({ type: 'endingWished', ending });
    await act();
    store.dispatch({ type: 'endingWished', ending: null });
  }

  /** The worker would rather go on than wait for the last photos, or for the server. */
  continueFilling(): void {
    this.actions.stopWaitingForConnection();
    this.services.store.dispatch({ type: 'finishPaused' });
  }

  /** Whoever leaves while the finish waits for the connection may take it for done; the next visit offers it again. */
  leave(): void {
    const { store, deps } = this.services;
    const { action, awaitsConnection } = store.read();
    if (action === 'finish' && awaitsConnection) {
      deps.stage.fail(
        `Sem conexão, o pedido para finalizar não foi enviado. Abra ${deps.theExecution()} novamente, com internet, para finalizar.`,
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
    const { services, actions } = this;
    const { cancelHere } = services.strategy();
    if (!cancelHere) return this.cancelThere(services.deps.executionId, reason);
    let serverId = null as string | null;
    await actions.run('cancel', async (signal) => {
      serverId = (await untilAborted(cancelHere(services, signal), signal)) ?? null;
    });
    if (serverId) await this.cancelThere(serverId, reason);
  }

  private cancelThere(executionId: string, reason: string): Promise<void> {
    // a failure after the worker has stopped waiting changes nothing for them, who go on filling
    const work = (signal: AbortSignal) =>
      untilAborted(this.cancelOnServer(executionId, reason.trim(), signal), signal);
    return this.actions.run('cancel', work, { needsServer: true });
  }

  private async cancelOnServer(executionId: string, reason: string, signal: AbortSignal): Promise<void> {
    const { deps, recovery } = this.services;
    const { identity, returnTo } = deps;
    // a request that is still held up on a dead line must not end what the worker goes on filling
    await deps.server.cancel(executionId, reason, signal).catch(async (failure) => {
      // it may have arrived although its response was lost
      const present = await deps.server.structure(executionId).catch(() => null);
      if (present?.execution.status !== 'CANCELADA') throw failure;
    });
    // what was entered meanwhile stays on the screen, which says what has become of the execution
    const goesOn = signal.aborted;
    if (!goesOn) {
      forgetPage(deps.executionId);
      recovery.discardRecord();
      if (identity && deps.executionId !== executionId) {
        await deps.created.forgetCancelledExecution(identity, deps.executionId);
      }
    }
    if (identity) await deps.reconcileCancelled(identity, executionId);
    deps.cache.executionChanged();
    if (goesOn) deps.cache.endedElsewhere();
    else deps.stage.leaveTo(resultPath(executionId, returnTo), { returnTo });
  }
}
