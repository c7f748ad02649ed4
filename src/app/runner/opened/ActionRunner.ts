/** What the worker asks for by a button. One thing at a time, and what needs the server waits for the connection. */
import { failureSentence } from '../saving/failureSentence';
import { ExecutionOperationError, stageOperationMessage } from '../saving/operationErrors';
import { saveFailureText } from '../saving/saveFailures';
import type { RunnerStore } from '../state/RunnerStore';
import { isLocalFirst } from '../state/runnerFacts';
import type { RunnerAction } from '../state/runnerState';
import type { RunnerDeps } from './runnerDeps';

interface ActionOptions {
  needsServer?: boolean;
  /** Asked at once, also where the action itself has to wait for the connection. */
  isAllowed?: () => Promise<boolean>;
}

export class ActionRunner {
  private wait = new AbortController();

  constructor(
    private readonly store: RunnerStore,
    private readonly deps: RunnerDeps,
  ) {}

  /** The screen is left, or the worker would rather do something else: what waits for the connection is dropped. */
  stopWaiting(): void {
    this.wait.abort();
  }

  async run(
    action: RunnerAction,
    work: (signal: AbortSignal) => Promise<unknown>,
    { needsServer = false, isAllowed }: ActionOptions = {},
  ): Promise<void> {
    if (this.store.read().action) return;
    this.store.dispatch({ type: 'actionBegun', action });
    this.wait = new AbortController();
    const { signal } = this.wait;
    try {
      if (isAllowed && !(await isAllowed())) return;
      if (needsServer) await this.connection(signal);
      if (!signal.aborted) await work(signal);
    } catch (failure) {
      this.deps.stage.fail(this.explain(failure, action));
    } finally {
      this.store.dispatch({ type: 'actionEnded' });
    }
  }

  /** Concerns a single photo or file, so it needs not wait for what is under way, which may itself wait for hours. */
  async remove(work: () => Promise<unknown>): Promise<void> {
    if (!this.store.read().action) return this.run('remove', work);
    await work().catch((failure) => this.deps.stage.fail(this.explain(failure, 'remove')));
  }

  private explain(failure: unknown, action: RunnerAction): string {
    const unsaved = saveFailureText(this.store.read(), failure);
    if (unsaved) return unsaved;
    if (failure instanceof ExecutionOperationError) return stageOperationMessage(failure);
    const sentence = failureSentence(failure);
    if (action === 'move') return `Não foi possível salvar a resposta. ${sentence}`;
    // the phone's own sentences say by themselves what becomes of the answers
    return isLocalFirst(this.store.read()) ? sentence : `Não foi possível concluir a ação. ${sentence}`;
  }

  private async connection(signal: AbortSignal): Promise<void> {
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
