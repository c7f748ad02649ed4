/**
 * Runs the actions that the worker starts with a button, one at a time. Actions that need the server wait for a
 * connection.
 */
import { formatFailure } from '../saving/formatFailure';
import { ExecutionOperationError, stageOperationMessage } from '../saving/operationErrors';
import { saveFailureText } from '../saving/saveFailures';
import type { RunnerStore } from '../state/RunnerStore';
import { isLocalFirst } from '../state/runnerFacts';
import type { RunnerAction } from '../state/runnerState';
import type { RunnerDeps } from './runnerDeps';

interface ActionOptions {
  needsServer?: boolean;
  /** Checked at once, even if the action itself has to wait for a connection. */
  isAllowed?: () => Promise<boolean>;
}

export class ActionRunner {
  private abortController = new AbortController();

  constructor(
    private readonly store: RunnerStore,
    private readonly deps: RunnerDeps,
  ) {}

  /** Cancels an action that waits for a connection, as the worker leaves the screen or does something else. */
  stopWaitingForConnection(): void {
    this.abortController.abort();
  }

  async run(
    action: RunnerAction,
    work: (signal: AbortSignal) => Promise<unknown>,
    { needsServer = false, isAllowed }: ActionOptions = {},
  ): Promise<void> {
    if (this.store.getState().action) return;
    this.store.dispatch({ type: 'actionBegun', action });
    this.abortController = new AbortController();
    const { signal } = this.abortController;
    try {
      if (isAllowed && !(await isAllowed())) return;
      if (needsServer) await this.waitForConnection(signal);
      if (!signal.aborted) await work(signal);
    } catch (failure) {
      this.deps.stage.fail(this.formatActionFailure(failure, action));
    } finally {
      this.store.dispatch({ type: 'actionEnded' });
    }
  }

  /** Removes a photo or file at once, even while another action waits for a connection. */
  async runMediaRemoval(work: () => Promise<unknown>): Promise<void> {
    if (!this.store.getState().action) return this.run('remove', work);
    await work().catch((failure) => this.deps.stage.fail(this.formatActionFailure(failure, 'remove')));
  }

  private formatActionFailure(failure: unknown, action: RunnerAction): string {
    const unsaved = saveFailureText(this.store.getState(), failure);
    if (unsaved) return unsaved;
    if (failure instanceof ExecutionOperationError) return stageOperationMessage(failure);
    const sentence = formatFailure(failure);
    if (action === 'move') return `Não foi possível salvar a resposta. ${sentence}`;
    // messages from the phone's store are complete sentences, and need no introduction
    return isLocalFirst(this.store.getState()) ? sentence : `Não foi possível concluir a ação. ${sentence}`;
  }

  private async waitForConnection(signal: AbortSignal): Promise<void> {
    while (this.deps.isOffline() && !signal.aborted) {
      this.store.dispatch({ type: 'connectionAwaited' });
      await new Promise<void>((resolve) => {
        const stop = this.deps.onConnectionChange(() => {
          stop();
          resolve();
        });
        signal.addEventListener('abort', () => resolve(), { once: true });
      });
    }
    this.store.dispatch({ type: 'connectionFound' });
  }
}
