/** Stores which answers and files of an execution the server has accepted, and which it refuses. */
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { sentDateIfComplete } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import type { RefusedAnswer } from '../creationRecords';
import { type CreationVault, withCreationVault } from '../creationVault';

const NO_PLACE_FOR_FILES = 'O servidor não aceita mais as fotos e os arquivos desta pergunta.';

/** The title of the question is added when the refusal is first stored. */
export type UntitledRefusal = Omit<RefusedAnswer, 'title'> & { title?: string };

/**
 * `settled` holds, by question, the digests of answers that needn't be sent again. They are merged into the present
 * state, as the worker may have gone on answering.
 */
export async function storeAnswerUploadResults(
  vault: CreationVault,
  localId: string,
  refused: UntitledRefusal[],
  settled: Record<string, string> = {},
): Promise<void> {
  if (Object.keys(settled).length > 0) {
    const state = await vault.readExecutionState(localId);
    const syncedAnswerDigests = { ...state.syncedAnswerDigests, ...settled };
    await vault.writeExecutionState({ ...state, syncedAnswerDigests });
  }
  const entry = await vault.getExecution(localId);
  if (refused.length === 0 && !entry.refusedAnswers?.length) return;
  const structure = await vault.readExecutionForm(entry);
  const questions = structure?.sections.flatMap((section) => section.questions) ?? [];
  const titleOf = (questionId: string) => questions.find(({ id }) => id === questionId)?.titulo;
  const refusedAnswers = refused.map((answer) => ({
    ...answer,
    title: answer.title || titleOf(answer.questionId) || 'Pergunta',
  }));
  await vault.updateExecution(localId, ({ sentAt }) => ({
    refusedAnswers,
    ...(sentAt && { sentAt: sentDateIfComplete({ refusedAnswers }, sentAt) }),
  }));
}

/**
 * Moves evidence to the server's execution, for the evidence queue to upload. If that execution lacks the question, the
 * evidence is stored as refused.
 */
export async function moveFilesToServerExecution(
  deps: CreationDeps,
  identity: OfflineIdentity,
  localId: string,
  executionId: string,
): Promise<void> {
  const unacceptedQuestions = await deps.evidence.moveToServerExecution(localId, executionId);
  if (unacceptedQuestions.length === 0) return;
  await withCreationVault(deps, identity, 'local', async (vault) => {
    const { refusedAnswers = [] } = await vault.getExecution(localId);
    const known = refusedAnswers.map(({ questionId }) => questionId);
    const added = unacceptedQuestions
      .filter((questionId) => !known.includes(questionId))
      .map((questionId) => ({ questionId, sentence: NO_PLACE_FOR_FILES, isFinal: true }));
    if (added.length > 0) await storeAnswerUploadResults(vault, localId, [...refusedAnswers, ...added]);
  });
}
