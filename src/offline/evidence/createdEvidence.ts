/**
 * Evidence of executions that were created on this phone. It rests under the phone's own id until the server has given
 * the execution another. All of this may be repeated after any failure.
 */
import { apiPath } from '../../client/apiPath';
import { isOpenExecutionStatus } from '../../form/access/executionAccess';
import { questionsOf } from '../../form/formItems';
import type { ExecutionStructure } from '../../form/records/executionRecords';
import { evidenceChanged } from './evidenceEvents';
import type { evidenceFinish } from './evidenceFinish';
import { withFinalizeLock, withUploadLock } from './evidenceLocks';
import {
  type EvidenceQueueItem,
  evidenceSnapshot,
  evidenceStoreKey,
  sameEvidenceContext,
} from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { isStuck, isWorthRetrying } from './sending/evidencePump';
import { type EvidenceWorld, requestsFor } from './sending/evidenceRequests';

type Finish = ReturnType<typeof evidenceFinish>['finalizeWithEvidence'];

export function createdEvidence(world: EvidenceWorld, finalizeWithEvidence: Finish, wake: () => unknown) {
  function presentContext() {
    const context = world.context();
    if (!context) throw new Error('Sessão indisponível.');
    return context;
  }

  /**
   * What was taken under the phone's id belongs to the server's execution from now on, and is sent. A screen that is
   * still open under the phone's id loses sight of it. Answers the questions whose evidence stays here, as the
   * execution has no place for it: a finish that waited for it would never come.
   */
  async function handOver(localId: string, executionId: string): Promise<string[]> {
    const context = presentContext();
    const leftBehind = new Set<string>();
    const isOf = (execution: string) => (item: EvidenceQueueItem) =>
      item.execution === execution && sameEvidenceContext(item, context);

    await withFinalizeLock(context, localId, async () => {
      const items = await EvidenceStore.list();
      const isRefused = (item: EvidenceQueueItem) => isOf(executionId)(item) && item.state === 'BLOQUEADO';
      if (items.some((item) => isOf(localId)(item) || isRefused(item))) {
        const path = apiPath`/execucoes/${executionId}/estrutura`;
        const { execution, sections } = await requestsFor(world, context).get<ExecutionStructure>(path);
        const frozen = sections.flatMap(questionsOf);
        const questions = isOpenExecutionStatus(execution.status) ? frozen : [];
        await EvidenceStore.move((item) => {
          // former versions handed over also what has no place there
          if (isRefused(item) && frozen.every(({ id }) => id !== item.question)) {
            leftBehind.add(item.question);
            const returned = { ...item, execution: localId, awaitsExecution: true as const };
            return { ...returned, key: evidenceStoreKey(returned) };
          }
          if (!isOf(localId)(item)) return undefined;
          const question = questions.find(({ id }) => id === item.question);
          if (!question) {
            leftBehind.add(item.question);
            return undefined;
          }
          const { awaitsExecution: _, ...rest } = item;
          const moved = { ...rest, execution: executionId, snapshot: evidenceSnapshot(execution, question) };
          return { ...moved, key: evidenceStoreKey(moved) };
        });
      }
      // perhaps nobody will ever open the execution again who could do it by hand
      await release(items.filter(isOf(executionId)).filter((item) => isWorthRetrying(item, world.now())));
    });
    evidenceChanged();
    wake();
    return [...leftBehind];
  }

  async function release(items: readonly EvidenceQueueItem[]): Promise<void> {
    for (const { key } of items.filter(isStuck)) {
      await EvidenceStore.update(key, { state: 'AGUARDANDO', error: undefined, nextAttempt: 0 });
    }
  }

  /** The worker wants it tried again at once. */
  async function retry(executionId: string): Promise<void> {
    const context = world.context();
    const items = await EvidenceStore.list();
    await release(
      items.filter((item) => item.execution === executionId && sameEvidenceContext(item, context)),
    );
    evidenceChanged();
    wake();
  }

  /** The executions, by either id, of which the server lacks something. */
  async function waitingExecutions(): Promise<ReadonlySet<string>> {
    const context = world.context();
    const items = await EvidenceStore.list();
    return new Set(
      items.filter((item) => sameEvidenceContext(item, context)).map(({ execution }) => execution),
    );
  }

  /** Why the server refuses something of the execution, in a sentence; null while it refuses nothing. */
  async function refusalOf(executionId: string): Promise<string | null> {
    const context = world.context();
    const refused = (await EvidenceStore.list()).find(
      (item) =>
        item.execution === executionId && item.state === 'BLOQUEADO' && sameEvidenceContext(item, context),
    );
    return refused?.error ?? null;
  }

  /** Does the work while nothing can be added to the execution. Fails when something was added meanwhile. */
  async function closing<Result>(executionId: string, work: () => Promise<Result>): Promise<Result> {
    return finalizeWithEvidence(executionId, presentContext(), work);
  }

  /** For an execution that its worker has given up. */
  function discard(executionId: string): Promise<void> {
    return withUploadLock(async () => {
      const context = presentContext();
      for (const item of await EvidenceStore.list()) {
        const isGivenUp = item.execution === executionId && sameEvidenceContext(item, context);
        if (isGivenUp) await EvidenceStore.remove(item.key);
      }
      evidenceChanged();
    });
  }

  return { handOver, retry, waitingExecutions, refusalOf, closing, discard };
}
