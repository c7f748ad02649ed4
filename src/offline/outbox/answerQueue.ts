/**
 * The queue of single answers, as plain lists. Answers to one execution go out strictly in their order; an answer
 * that is changed before the server has taken it waits behind itself, so none is ever sent twice with new content.
 */
import type { OfflineProtocol } from '../../form/offlineEligibility';
import type { AnswerPayload } from '../../form/records/executionRecords';
import type { QuestionTypeCode } from '../../form/records/formRecords';
import { OutboxError } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { generateOutboxOperationId } from '../../text/data/identifiers';
import type { OfflineAnswerOperation, OfflineReceipt } from './outboxRecords';

export interface QueuedAnswer {
  protocol: OfflineProtocol;
  answerType?: QuestionTypeCode;
  executionId: string;
  questionId: string;
  responseId: string | null;
  payload: AnswerPayload;
  baseRevision: string;
  pendingStart?: true;
}

/** Beyond this many, answers that the server took long ago go: the vault holds only so much in one entry. */
const MAX_CONFIRMED = 500;

export function enqueueOutboxOperation(
  operations: readonly OfflineAnswerOperation[],
  answer: QueuedAnswer,
  now: string,
): { operations: OfflineAnswerOperation[]; operation: OfflineAnswerOperation } {
  const { executionId, questionId, payload, baseRevision, pendingStart, protocol, answerType } = answer;
  if (!isSha256Hex(baseRevision))
    refuse('INVALID_BASE_REVISION', 'Revisão-base inválida para operação offline.');
  if (payload.pergunta_id !== questionId) {
    refuse('INVALID_QUESTION_PAYLOAD', 'Payload de resposta incompatível com a pergunta.');
  }
  const waiting = operations.find(
    (operation) =>
      operation.execution_id === executionId &&
      operation.question_id === questionId &&
      operation.state !== 'CONFIRMED',
  );
  if (!waiting) {
    const operation = newOperation(answer, now);
    return { operations: [...withoutOldest(operations), operation], operation };
  }
  if (waiting.protocol !== protocol || (protocol === 2 && waiting.answer_type !== answerType)) {
    refuse('OFFLINE_PROTOCOL_MISMATCH', 'Há uma operação anterior desta pergunta aguardando sincronização.');
  }
  if (waiting.pending_start !== pendingStart) {
    refuse('OFFLINE_PROTOCOL_MISMATCH', 'O estado de início mudou desde a preparação.');
  }
  const operation = { ...waiting, next_draft: sentPayload(answer), updated_at: now };
  return { operations: replaced(operations, operation), operation };
}

function refuse(code: string, message: string): never {
  throw new OutboxError(code, message, true);
}

function newOperation(answer: QueuedAnswer, now: string): OfflineAnswerOperation {
  const { protocol, answerType, executionId, questionId, responseId, baseRevision, pendingStart } = answer;
  return {
    protocol,
    ...(protocol === 2 && { answer_type: answerType }),
    operation_id: generateOutboxOperationId(),
    execution_id: executionId,
    question_id: questionId,
    response_id: responseId,
    method: responseId ? 'PUT' : 'POST',
    payload: sentPayload(answer),
    ...(pendingStart && { pending_start: pendingStart }),
    base_revision: baseRevision,
    state: 'PENDING',
    created_at: now,
    updated_at: now,
  };
}

/** The older protocol carries nothing but short texts. */
const sentPayload = ({ protocol, payload }: QueuedAnswer): AnswerPayload =>
  protocol === 2
    ? structuredClone(payload)
    : { pergunta_id: payload.pergunta_id, valor_texto: payload.valor_texto ?? null };

export const replaced = (operations: readonly OfflineAnswerOperation[], changed: OfflineAnswerOperation) =>
  operations.map((operation) => (operation.operation_id === changed.operation_id ? changed : operation));

function withoutOldest(operations: readonly OfflineAnswerOperation[]): readonly OfflineAnswerOperation[] {
  let surplus = operations.filter(({ state }) => state === 'CONFIRMED').length - MAX_CONFIRMED;
  if (surplus <= 0) return operations;
  return operations.filter(({ state }) => {
    const goes = state === 'CONFIRMED' && surplus > 0;
    if (goes) surplus -= 1;
    return !goes;
  });
}

/** What was answered meanwhile follows at once, on top of what the server now holds. */
export function confirmOutboxOperation(
  operations: readonly OfflineAnswerOperation[],
  operation: OfflineAnswerOperation,
  receipt: OfflineReceipt,
  now: string,
): OfflineAnswerOperation[] {
  const { response_id, result_revision } = receipt;
  const confirmed: OfflineAnswerOperation = {
    ...operation,
    state: 'CONFIRMED',
    response_id,
    offline_receipt: receipt,
    updated_at: now,
  };
  const settled = replaced(operations, confirmed);
  if (!operation.next_draft) return settled;
  const next = newOperation(
    {
      protocol: operation.protocol,
      answerType: operation.answer_type,
      executionId: operation.execution_id,
      questionId: operation.question_id,
      responseId: response_id,
      payload: operation.next_draft,
      baseRevision: result_revision,
    },
    now,
  );
  return [...settled, next];
}

/** A sending that no page of this app is doing was cut when its page closed: it goes out again as it was. */
export function resetStaleSendingOperations(
  operations: readonly OfflineAnswerOperation[],
  inFlight: ReadonlySet<string>,
  now: string,
): OfflineAnswerOperation[] {
  return operations.map((operation) =>
    operation.state === 'SENDING' && !inFlight.has(operation.operation_id)
      ? { ...operation, state: 'PENDING', updated_at: now }
      : operation,
  );
}

/** The first answer that nothing of its own execution stands before. */
export function nextToSend(
  operations: readonly OfflineAnswerOperation[],
): OfflineAnswerOperation | undefined {
  const held = new Set<string>();
  return operations.find(({ state, execution_id }) => {
    if (state === 'CONFIRMED') return false;
    const isFirst = !held.has(execution_id);
    held.add(execution_id);
    return isFirst && state === 'PENDING';
  });
}
