/** Ends the execution: by finishing it, or by cancelling it on the server. */
import { isRecord } from '../../../text/data/records';
import { forgetPage } from '../leaving/rememberedPage';
import { resultPath } from '../leaving/resultPath';
import type { Acting } from '../session/Acting';
import { isFrozen, isLocal } from '../session/runnerFacts';
import type { RunnerHands } from '../session/runnerHands';
import type { ChosenSchedule } from '../session/runnerServer';
import { showIssue } from './findIssues';
import { finishOnPhone } from './finishOnPhone';
import { finishOnServer } from './finishOnServer';

export class Finishing {
  private wait: AbortController | null = null;

  constructor(
    private readonly hands: RunnerHands,
    private readonly acting: Acting,
  ) {}

  request(schedules?: ChosenSchedule[]): Promise<void> {
    const { hands } = this;
    const { store } = hands;
    store.tell({ type: 'schedulesProposed', proposals: [] });
    if (isLocal(store.read())) {
      return this.acting.run('finish', async () => {
        if (isFrozen(store.read())) return;
        await finishOnPhone(hands).catch((failure) => this.markRefused(failure));
      });
    }
    const finish = () => {
      this.wait = new AbortController();
      return finishOnServer(hands, this.wait.signal, schedules);
    };
    return this.acting.run('finish', finish, { needsServer: true });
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

  /** The phone's store looks at what it holds, and may miss what the screen took for answered. */
  private markRefused(failure: unknown): never {
    const { hands } = this;
    const ids =
      isRecord(failure) && Array.isArray(failure.questionIds) ? failure.questionIds.map(String) : [];
    const issues = ids.map((questionId) => ({ questionId, label: 'Preencha esta pergunta obrigatória.' }));
    hands.store.tell({ type: 'issuesFound', issues });
    if (ids[0]) showIssue(hands, ids[0]);
    throw failure;
  }
}
