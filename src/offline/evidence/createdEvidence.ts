/**
 * Evidence of executions that were created on this phone. It rests under the phone's own id until the server has given
 * the execution another. All of this may be repeated after any failure.
 */
import { apiPath } from '../../client/apiPath';
import { isOpenExecutionStatus } from '../../form/access/executionAccess';
import { executionStructure } from '../../form/records/executionRecords';
import { addRefusal, RefusalBackoff } from '../refusals';
import { evidenceChanged } from './evidenceEvents';
import type { evidenceFinish } from './evidenceFinish';
import { withFinalizeLock } from './evidenceLocks';
import { type EvidenceQueueItem, evidenceSnapshot, namesOf } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { isUnderWay } from './removalRecords';
import type { EvidencePump } from './sending/evidencePump';
import { type EvidenceDeps, requestsFor } from './sending/evidenceRequests';
import { QUESTION_GONE } from './sending/evidenceUpload';
import type { waitingEvidenceOf } from './waitingEvidence';

export function createdEvidence(
  deps: EvidenceDeps,
  waiting: ReturnType<typeof waitingEvidenceOf>,
  finalizeWithEvidence: ReturnType<typeof evidenceFinish>['finalizeWithEvidence'],
  { wake }: Pick<EvidencePump, 'wake'>,
) {
  function presentContext() {
    const context = deps.context();
    if (!context) throw new Error('Sessão indisponível.');
    return context;
  }

  const evidenceOf = async (executionId: string) =>
    (await waiting.list()).find((execution) => execution.executionId === executionId);

  /**
   * What was taken under the phone's id belongs to the server's execution from now on, and is sent. A screen that is
   * still open under the phone's id loses sight of it. Returns the questions whose evidence stays here, as the
   * execution has no place for it: a finish that waited for it would never come.
   */
  async function handOver(localId: string, executionId: string): Promise<string[]> {
    const context = presentContext();
    const leftBehind = await withFinalizeLock(context, localId, async () => {
      for (const item of (await evidenceOf(executionId))?.items ?? []) {
        // refused because its question was gone: it is checked against the form as it is now
        if (item.refused?.code === QUESTION_GONE) {
          await EvidenceStore.update(item.key, { execution: localId, awaitsExecution: true });
        }
      }
      const resting = (await evidenceOf(localId))?.items ?? [];
      const backoff = new RefusalBackoff(deps.now);
      if (!resting.some(({ refused }) => backoff.allows(refused))) return resting;

      const path = apiPath`/execucoes/${executionId}/estrutura`;
      const { execution, sections } = await requestsFor(deps, context).get(path, executionStructure);
      const questions = isOpenExecutionStatus(execution.status)
        ? sections.flatMap((section) => section.questions)
        : [];
      const placeless: EvidenceQueueItem[] = [];
      for (const item of resting) {
        const question = questions.find(({ id }) => id === item.question);
        if (!question) placeless.push(item);
        await EvidenceStore.update(
          item.key,
          question
            ? {
                execution: executionId,
                executionNames: namesOf(execution),
                snapshot: evidenceSnapshot(execution, question),
                awaitsExecution: undefined,
                refused: undefined,
              }
            : { refused: { ...addRefusal(item.refused, deps.now()), ...NO_PLACE } },
        );
      }
      return placeless;
    });
    evidenceChanged();
    wake();
    return [...new Set(leftBehind.map(({ question }) => question))];
  }

  /** The executions, by either id, of which the server lacks something, or has something that was removed. */
  async function waitingExecutions(): Promise<ReadonlySet<string>> {
    const removals = (await waiting.removals()).filter(isUnderWay);
    return new Set([
      ...(await waiting.list()).map(({ executionId }) => executionId),
      ...removals.map(({ evidence }) => evidence.execution),
    ]);
  }

  /** Why the server refuses something of the execution, in a sentence; null while it refuses nothing or is asked again. */
  async function refusalOf(executionId: string): Promise<string | null> {
    const evidence = await evidenceOf(executionId);
    const isRefused = evidence?.refused.some(({ refused }) => refused?.times);
    return (isRefused && evidence?.refusal?.sentence) || null;
  }

  /** Does the work while nothing can be added to the execution. Fails when something was added meanwhile. */
  async function closing<Result>(executionId: string, work: () => Promise<Result>): Promise<Result> {
    return finalizeWithEvidence(executionId, presentContext(), work);
  }

  /** For an execution that its worker has given up. */
  async function discard(executionId: string): Promise<void> {
    presentContext();
    for (const { key } of (await evidenceOf(executionId))?.items ?? []) {
      await EvidenceStore.giveUp(key, deps.now());
    }
    evidenceChanged();
  }

  return { handOver, retry: waiting.retry, waitingExecutions, refusalOf, closing, discard };
}

const NO_PLACE = {
  code: QUESTION_GONE,
  sentence: 'O servidor não aceita mais as fotos e os arquivos desta pergunta.',
};
