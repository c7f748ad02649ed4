/** Ends the open execution: finishes it, or cancels it on the phone and the server. */
import { waitForResultOrAbort } from '../../core/widgets/loading/waitForResultOrAbort';
import { executionResultPath } from '../leaving/executionResultPath';
import { forgetLastPage } from '../leaving/rememberedPage';
import type { ActionRunner } from '../opened/ActionRunner';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { RunnerServices } from '../opened/runnerServices';
import type { EndRequest } from '../state/runnerState';

export class Finishing {
  constructor(
    private readonly services: RunnerServices,
    private readonly actions: ActionRunner,
  ) {}

  finishExecution(schedules?: ChosenSchedule[]): Promise<void> {
    const { services } = this;
    services.store.dispatch({ type: 'schedulesProposed', proposals: [] });
    const strategy = services.strategy();
    const finish = (signal: AbortSignal) => strategy.finish(services, { signal, schedules });
    const act = () => this.actions.run('finish', finish, { needsServer: strategy.needsServer });
    return strategy.needsServer ? this.storeEndRequestWhileRunning({ kind: 'finish' }, act) : act();
  }

  /**
   * Stores the request to finish or cancel until the server has responded. If the app closes first, the reopened form
   * offers to send the request again.
   */
  private async storeEndRequestWhileRunning(ending: EndRequest, act: () => Promise<void>): Promise<void> {
    const { store } = this.services;
    if (store.getState().action) return;
    store.dispatch({ type: 'endingWished', ending });
    await act();
    store.dispatch({ type: 'endingWished', ending: null });
  }

  /** Stops waiting for the last photos or the server, so that the worker can continue filling the form. */
  continueFillingForm(): void {
    this.actions.stopWaitingForConnection();
    this.services.store.dispatch({ type: 'finishPaused' });
  }

  /**
   * Called when the screen closes. If a finish still waits for the connection, warns the worker that it wasn't sent.
   */
  onRunnerClosed(): void {
    const { store, deps } = this.services;
    const { action, awaitsConnection } = store.getState();
    if (action === 'finish' && awaitsConnection) {
      deps.stage.fail(
        `Sem conexão, o pedido para finalizar não foi enviado. Abra ${deps.theExecution()} novamente, com internet, para finalizar.`,
      );
    }
    // also stops a finish that waits for photos, as the worker may want to change something first
    this.continueFillingForm();
  }

  /** Cancels the execution. The worker can stop waiting and go on filling, even with the request in flight. */
  cancelExecution(reason: string): Promise<void> {
    return this.storeEndRequestWhileRunning({ kind: 'cancel', reason }, () =>
      this.cancelExecutionOnPhoneAndServer(reason),
    );
  }

  private async cancelExecutionOnPhoneAndServer(reason: string): Promise<void> {
    const { services, actions } = this;
    const { cancelHere } = services.strategy();
    if (!cancelHere) return this.cancelExecutionWhenConnected(services.deps.executionId, reason);
    let serverId = null as string | null;
    await actions.run('cancel', async (signal) => {
      serverId = (await waitForResultOrAbort(cancelHere(services, signal), signal)) ?? null;
    });
    if (serverId) await this.cancelExecutionWhenConnected(serverId, reason);
  }

  private cancelExecutionWhenConnected(executionId: string, reason: string): Promise<void> {
    // failures are ignored once the worker has stopped waiting
    const work = (signal: AbortSignal) =>
      waitForResultOrAbort(this.cancelExecutionOnServer(executionId, reason.trim(), signal), signal);
    return this.actions.run('cancel', work, { needsServer: true });
  }

  private async cancelExecutionOnServer(
    executionId: string,
    reason: string,
    signal: AbortSignal,
  ): Promise<void> {
    const { deps, recovery } = this.services;
    const { identity, returnTo } = deps;
    // `signal` aborts a delayed request, so that it can't cancel the execution after the worker has continued filling
    await deps.server.cancel(executionId, reason, signal).catch(async (failure) => {
      // the request may have succeeded although its response was lost
      const present = await deps.server.structure(executionId).catch(() => null);
      if (present?.execution.status !== 'CANCELADA') throw failure;
    });
    // if the worker went on filling, the form stays open and says that the execution is cancelled
    const hasStoppedWaiting = signal.aborted;
    if (!hasStoppedWaiting) {
      forgetLastPage(deps.executionId);
      recovery.discardRecoveryRecord();
      if (identity && deps.executionId !== executionId) {
        await deps.created.forgetCancelledExecution(identity, deps.executionId);
      }
    }
    if (identity) await deps.reconcileCancelled(identity, executionId);
    deps.cache.executionChanged();
    if (hasStoppedWaiting) deps.cache.endedElsewhere();
    else deps.stage.leaveTo(executionResultPath(executionId, returnTo), { returnTo });
  }
}
