/** Combines the phone's copy of an execution with the answers in the outbox. */
import { createLocalAnswerId } from '../../form/filling/localAnswerIds';
import type { AnswerPayload } from '../../form/records/executionRecords';
import type { LocalAnswer, LocalExecutionView } from '../localFirst/runner/displayedExecution';
import { summarizeOutboxProgress } from '../routine/localProgress';
import { type OfflineAnswerOperation, runnerStructureKey } from './outboxRecords';
import { putVaultEntry, readOutboxOperations } from './outboxStorage';
import {
  allQuestions,
  findCachedExecution,
  findOfflineAnswerPreparation,
  type OutboxTransaction,
  readCachedStructure,
} from './runnerStructures';

/**
 * Puts the answer in place of the one for the same question in the phone's copy, matched by
 * `pergunta_id` and not by `id`, as the two may differ. Without a copy owned by this user nothing
 * is written.
 */
export async function replaceCachedAnswer(
  tx: OutboxTransaction,
  executionId: string,
  answer: AnswerPayload & { id: string },
): Promise<void> {
  const record = await findCachedExecution(tx, executionId);
  if (!record) return;
  const { execution } = record.structure;
  const others = execution.respostas.filter(({ pergunta_id }) => pergunta_id !== answer.pergunta_id);
  const respostas = [...others, answer];
  // The whole record is written again, so the spreads must carry over everything else, such as the
  // owner ids and `blocked`.
  await putVaultEntry(tx, runnerStructureKey(executionId), {
    ...record,
    structure: { ...record.structure, execution: { ...execution, respostas } },
  });
}

export async function markCachedExecutionStarted(
  tx: OutboxTransaction,
  executionId: string,
  startedAt: string,
): Promise<void> {
  const record = await findCachedExecution(tx, executionId);
  // This covers a missing copy too. A copy that has already left `PENDENTE` keeps its own
  // `iniciado_em`, so a repeated call changes nothing.
  if (record?.structure.execution.status !== 'PENDENTE') return;
  const execution = { ...record.structure.execution, status: 'EM_ANDAMENTO', iniciado_em: startedAt };
  await putVaultEntry(tx, runnerStructureKey(executionId), {
    ...record,
    structure: { ...record.structure, execution },
  });
}

/** Answers in the outbox replace those of the server. */
export async function mergeCachedAndUnsentAnswers(
  tx: OutboxTransaction,
  executionId: string,
): Promise<LocalExecutionView> {
  // Throws if the copy is missing, blocked or can't be filled offline, so no view is built from
  // answers in the outbox alone.
  const structure = await readCachedStructure(tx, executionId);
  const questionIds = new Set(allQuestions(structure).map(({ id }) => id));
  const kept: OfflineAnswerOperation[] = [];
  for (const operation of await readOutboxOperations(tx)) {
    const isOwn = operation.execution_id === executionId && questionIds.has(operation.question_id);
    if (isOwn && (await isExecutionStartStillValid(tx, operation))) kept.push(operation);
  }
  const answers = new Map<string, LocalAnswer>(
    structure.execution.respostas.map((answer) => [answer.pergunta_id, answer]),
  );
  const pending = new Map<string, LocalAnswer>();
  // confirmed answers are already among the server's, and may have been changed there since
  for (const operation of kept.filter(({ state }) => state !== 'CONFIRMED')) {
    const { question_id: id, response_id, payload, next_draft } = operation;
    // Later spreads win. With a server answer A, a payload B and a draft C, fields in C beat B,
    // and those in B beat A, while fields that only A has remain. A question without a response id
    // gets a local one.
    const answer = {
      ...answers.get(id),
      id: response_id ?? createLocalAnswerId(id),
      ...payload,
      ...next_draft,
      _outbox_state: operation.state,
    };
    // Storing the result lets a further operation on the same question build on this one. The map
    // keeps the question's position in the list.
    answers.set(id, answer);
    pending.set(id, answer);
  }
  // Progress is summarized from all kept operations, including the confirmed ones that the loop
  // above left out.
  return {
    progress: summarizeOutboxProgress(kept),
    answers: [...answers.values()],
    pendingAnswers: [...pending.values()],
  };
}

/** False if the answer was to start the execution, but another user has started it. */
async function isExecutionStartStillValid(
  tx: OutboxTransaction,
  operation: OfflineAnswerOperation,
): Promise<boolean> {
  if (!operation.pending_start) return true;
  // A confirmed start is judged by the server's receipt, so without a receipt it doesn't count.
  if (operation.state === 'CONFIRMED') return operation.offline_receipt?.execution_status === 'EM_ANDAMENTO';
  const preparation = await findOfflineAnswerPreparation(tx, operation.execution_id, operation.question_id);
  return preparation?.base_revision === operation.base_revision;
}
