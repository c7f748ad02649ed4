/**
 * Evidence of executions created on this phone. It waits under the local id until the server has created the execution.
 * Every function can be repeated after a failure.
 */
import { apiPath } from '../../client/apiPath';
import { isOpenExecutionStatus } from '../../form/access/executionAccess';
import { executionStructure } from '../../form/records/executionRecords';
import { addRefusal, RefusalBackoff } from '../refusals';
import { evidenceChanged } from './evidenceEvents';
import { withFinalizeLock } from './evidenceLocks';
import { type EvidenceQueueItem, pickExecutionNames, questionVersionKey } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import type { createExecutionFinishActions } from './executionFinishActions';
import { isRemovalPending } from './removalRecords';
import { createEvidenceRequests, type EvidenceDeps } from './sending/evidenceRequests';
import { QUESTION_GONE } from './sending/evidenceUpload';
import type { EvidenceUploader } from './sending/evidenceUploader';
import type { createUnsentEvidenceActions } from './waitingEvidence';

export function createEvidenceActionsForOfflineExecutions(
  deps: EvidenceDeps,
  waiting: ReturnType<typeof createUnsentEvidenceActions>,
  finalizeWithEvidence: ReturnType<typeof createExecutionFinishActions>['finalizeWithEvidence'],
  { sendWaitingEvidence }: Pick<EvidenceUploader, 'sendWaitingEvidence'>,
) {
  function requireContext() {
    const context = deps.context();
    if (!context) throw new Error('Sessão indisponível.');
    return context;
  }

  const findWaitingEvidence = async (executionId: string) =>
    (await waiting.list()).find((execution) => execution.executionId === executionId);

  /**
   * Moves evidence to the server's execution, so that it gets uploaded. A form that is open under the local id no
   * longer shows it. Returns the questions that the server's execution lacks, whose evidence stays on the phone.
   */
  async function moveToServerExecution(localId: string, executionId: string): Promise<string[]> {
    const context = requireContext();
    const remaining = await withFinalizeLock(context, localId, async () => {
      for (const item of (await findWaitingEvidence(executionId))?.items ?? []) {
        // evidence whose question was missing is put back under the local id, to be checked against the present form
        // again
        if (item.refused?.code === QUESTION_GONE) {
          await EvidenceStore.update(item.key, { execution: localId, awaitsExecution: true });
        }
      }
      const resting = (await findWaitingEvidence(localId))?.items ?? [];
      const backoff = new RefusalBackoff(deps.now);
      if (!resting.some(({ refused }) => backoff.canSendNow(refused))) return resting;

      const path = apiPath`/execucoes/${executionId}/estrutura`;
      const { execution, sections } = await createEvidenceRequests(deps, context).get(
        path,
        executionStructure,
      );
      const questions = isOpenExecutionStatus(execution.status)
        ? sections.flatMap((section) => section.questions)
        : [];
      const withoutQuestion: EvidenceQueueItem[] = [];
      for (const item of resting) {
        const question = questions.find(({ id }) => id === item.question);
        if (!question) withoutQuestion.push(item);
        await EvidenceStore.update(
          item.key,
          question
            ? {
                execution: executionId,
                executionNames: pickExecutionNames(execution),
                snapshot: questionVersionKey(execution, question),
                awaitsExecution: undefined,
                refused: undefined,
              }
            : { refused: { ...addRefusal(item.refused, deps.now()), ...NO_PLACE } },
        );
      }
      return withoutQuestion;
    });
    evidenceChanged();
    sendWaitingEvidence();
    return [...new Set(remaining.map(({ question }) => question))];
  }

  /** Ids (local or the server's) of the executions with evidence still to be uploaded, or removed from the server. */
  async function listWaitingExecutions(): Promise<ReadonlySet<string>> {
    const removals = (await waiting.removals()).filter(isRemovalPending);
    return new Set([
      ...(await waiting.list()).map(({ executionId }) => executionId),
      ...removals.map(({ evidence }) => evidence.execution),
    ]);
  }

  /**
   * Why the server refuses evidence of the execution, as a text for the worker; null if none is refused or a retry is
   * due.
   */
  async function findRefusalText(executionId: string): Promise<string | null> {
    const evidence = await findWaitingEvidence(executionId);
    const isRefused = evidence?.refused.some(({ refused }) => refused?.times);
    return (isRefused && evidence?.refusal?.sentence) || null;
  }

  /** Runs `work` while no evidence can be added to the execution. Fails if some is still unsent. */
  async function withEvidenceLocked<Result>(
    executionId: string,
    work: () => Promise<Result>,
  ): Promise<Result> {
    return finalizeWithEvidence(executionId, requireContext(), work);
  }

  /** Called when the worker discards the execution. */
  async function discardEvidence(executionId: string): Promise<void> {
    requireContext();
    for (const { key } of (await findWaitingEvidence(executionId))?.items ?? []) {
      await EvidenceStore.discardEvidence(key, deps.now());
    }
    evidenceChanged();
  }

  return {
    moveToServerExecution,
    retry: waiting.retry,
    listWaitingExecutions,
    findRefusalText,
    withEvidenceLocked,
    discardEvidence,
  };
}

const NO_PLACE = {
  code: QUESTION_GONE,
  sentence: 'O servidor não aceita mais as fotos e os arquivos desta pergunta.',
};
