/**
 * Functions on the list of answers in the outbox. Answers are sent in order; a refused one is retried later, and blocks
 * no other. If an answer is changed before the server has accepted it, the new content is sent afterwards, so that an
 * operation's id never stands for two contents. Only if the server has refused it, the new content replaces the old.
 */
import type { OfflineProtocol } from '../../form/offlineEligibility';
import type { AnswerPayload } from '../../form/records/executionRecords';
import type { QuestionTypeCode } from '../../form/records/formRecords';
import { OutboxError } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { generateOutboxOperationId } from '../../text/data/identifiers';
import { addRefusal, compareByLastRefusal, type RefusalBackoff, type RefusalHistory } from '../refusals';
import type { OfflineAnswerOperation, OfflineReceipt } from './outboxRecords';

export interface AnswerToSend {
  protocol: OfflineProtocol;
  answerType?: QuestionTypeCode;
  executionId: string;
  questionId: string;
  responseId: string | null;
  payload: AnswerPayload;
  baseRevision: string;
  pendingStart?: true;
}

/** Limits for confirmed answers. The oldest are removed, as each new answer rewrites the whole outbox. */
const MAX_CONFIRMED = 500;
const MAX_CONFIRMED_LENGTH = 500_000;

export function enqueueOutboxOperation(
  operations: readonly OfflineAnswerOperation[],
  answer: AnswerToSend,
  now: string,
): { operations: OfflineAnswerOperation[]; operation: OfflineAnswerOperation } {
  const { executionId, questionId, payload, baseRevision, pendingStart, protocol, answerType } = answer;
  if (!isSha256Hex(baseRevision))
    throwOutboxError('INVALID_BASE_REVISION', 'Revisão-base inválida para operação offline.');
  if (payload.pergunta_id !== questionId) {
    throwOutboxError('INVALID_QUESTION_PAYLOAD', 'Payload de resposta incompatível com a pergunta.');
  }
  const waiting = operations.find(
    (operation) =>
      operation.execution_id === executionId &&
      operation.question_id === questionId &&
      operation.state !== 'CONFIRMED',
  );
  if (!waiting) {
    const operation = createAnswerOperation(answer, now);
    return { operations: [...withoutOldConfirmedAnswers(operations), operation], operation };
  }
  if (isAnswerRefused(waiting) && !waiting.is_unanswered) {
    const operation = createAnswerOperation(answer, now);
    return { operations: replaceOutboxOperation(operations, operation, waiting), operation };
  }
  if (waiting.protocol !== protocol || (protocol === 2 && waiting.answer_type !== answerType)) {
    throwOutboxError(
      'OFFLINE_PROTOCOL_MISMATCH',
      'Há uma operação anterior desta pergunta aguardando sincronização.',
    );
  }
  if (waiting.pending_start !== pendingStart) {
    throwOutboxError('OFFLINE_PROTOCOL_MISMATCH', 'O estado de início mudou desde a preparação.');
  }
  const isRefusedForGood = waiting.state === 'CONFLICT';
  const operation = {
    ...(isRefusedForGood ? waiting : withoutRefusal(waiting)),
    next_draft: buildOperationPayload(answer),
    updated_at: now,
  };
  return { operations: replaceOutboxOperation(operations, operation), operation };
}

function throwOutboxError(code: string, message: string): never {
  throw new OutboxError(code, message, true);
}

function createAnswerOperation(answer: AnswerToSend, now: string): OfflineAnswerOperation {
  const { protocol, answerType, executionId, questionId, responseId, baseRevision, pendingStart } = answer;
  return {
    protocol,
    ...(protocol === 2 && { answer_type: answerType }),
    operation_id: generateOutboxOperationId(),
    execution_id: executionId,
    question_id: questionId,
    response_id: responseId,
    method: responseId ? 'PUT' : 'POST',
    payload: buildOperationPayload(answer),
    ...(pendingStart && { pending_start: pendingStart }),
    base_revision: baseRevision,
    state: 'PENDING',
    created_at: now,
    updated_at: now,
  };
}

/** Protocol 1 can send only short texts. */
const buildOperationPayload = ({ protocol, payload }: AnswerToSend): AnswerPayload =>
  protocol === 2
    ? structuredClone(payload)
    : { pergunta_id: payload.pergunta_id, valor_texto: payload.valor_texto ?? null };

export const replaceOutboxOperation = (
  operations: readonly OfflineAnswerOperation[],
  changed: OfflineAnswerOperation,
  { operation_id }: OfflineAnswerOperation = changed,
) => operations.map((operation) => (operation.operation_id === operation_id ? changed : operation));

/** Whether the server has refused the answer, which is sent again after a backoff. */
export const isAnswerRefused = ({ state, last_error_code }: OfflineAnswerOperation) =>
  state === 'PENDING' && last_error_code !== undefined;

function withoutRefusal(operation: OfflineAnswerOperation): OfflineAnswerOperation {
  const { last_error_code: _, last_error_message: __, refused: ___, ...others } = operation;
  return others;
}

function withoutOldConfirmedAnswers(operations: readonly OfflineAnswerOperation[]): OfflineAnswerOperation[] {
  let count = 0;
  let length = 0;
  const newestFirst = [...operations].reverse().filter((operation) => {
    if (operation.state !== 'CONFIRMED') return true;
    count += 1;
    length += JSON.stringify(operation).length;
    return count <= MAX_CONFIRMED && length <= MAX_CONFIRMED_LENGTH;
  });
  return newestFirst.reverse();
}

export interface AnswerRefusal {
  kind: 'refusedForGood' | 'refused';
  code: string;
  message: string;
  status?: number;
  /** An earlier attempt, whose response was lost, may have reached the server. */
  mayHaveArrived?: boolean;
}

/**
 * If there is a newer answer, it replaces the refused one. But if the server may have stored the refused one, that is
 * sent again first, as the newer one would cause a conflict.
 */
export function markOutboxOperationRefused(
  operations: readonly OfflineAnswerOperation[],
  operation: OfflineAnswerOperation,
  { kind, code, message, status, mayHaveArrived = false }: AnswerRefusal,
  now: string,
): OfflineAnswerOperation[] {
  const { is_unanswered: _, ...others } = operation;
  const answered = mayHaveArrived ? operation : others;
  const told = { ...answered, last_error_code: code, last_error_message: message, updated_at: now };
  if (kind === 'refusedForGood') {
    return replaceOutboxOperation(operations, { ...told, state: 'CONFLICT', is_final: true });
  }
  const { next_draft } = operation;
  return next_draft && !mayHaveArrived
    ? replaceOutboxOperation(operations, createOperationForNewerAnswer(operation, next_draft, now), operation)
    : replaceOutboxOperation(operations, {
        ...told,
        state: 'PENDING',
        refused: addRefusal(refusalHistoryOf(operation), Date.parse(now), status),
      });
}

const createOperationForNewerAnswer = (
  operation: OfflineAnswerOperation,
  payload: AnswerPayload,
  now: string,
) =>
  createAnswerOperation(
    {
      protocol: operation.protocol,
      answerType: operation.answer_type,
      executionId: operation.execution_id,
      questionId: operation.question_id,
      responseId: operation.response_id,
      payload,
      baseRevision: operation.base_revision,
      pendingStart: operation.pending_start,
    },
    now,
  );

/**
 * If the answer was changed meanwhile, adds the new content, based on the revision that the server has just confirmed.
 */
export function confirmOutboxOperation(
  operations: readonly OfflineAnswerOperation[],
  operation: OfflineAnswerOperation,
  receipt: OfflineReceipt,
  now: string,
  takenAt?: string,
): OfflineAnswerOperation[] {
  const { response_id, result_revision: base_revision } = receipt;
  const { is_unanswered: _, ...taken } = withoutRefusal(operation);
  const confirmed: OfflineAnswerOperation = {
    ...taken,
    state: 'CONFIRMED',
    response_id,
    offline_receipt: receipt,
    taken_at: takenAt,
    updated_at: now,
  };
  const settled = replaceOutboxOperation(resetBackoffAfterAcceptance(operation, operations), confirmed);
  if (!operation.next_draft) return settled;
  const held = { ...operation, response_id, base_revision, pending_start: undefined };
  return [...settled, createOperationForNewerAnswer(held, operation.next_draft, now)];
}

/**
 * After a refused answer was accepted, the other refused answers of its execution are due at once, as the cause is
 * gone.
 */
function resetBackoffAfterAcceptance(
  taken: OfflineAnswerOperation,
  operations: readonly OfflineAnswerOperation[],
) {
  if (!refusalHistoryOf(taken)) return operations;
  const awakened = updateRefusalHistories(operations, (refused, { execution_id }) =>
    execution_id === taken.execution_id ? { ...refused, last: 0 } : refused,
  );
  return awakened ?? operations;
}

/** Marks answers as unsent if their page was closed while it was sending them. */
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

/** Former app versions stored every refusal as a conflict, so those answers are sent again. */
export function makeOldConflictPending(operation: OfflineAnswerOperation): OfflineAnswerOperation {
  const { state, is_final, last_error_code } = operation;
  // this code has always meant that another user changed the answer
  const isOld = state === 'CONFLICT' && !is_final && last_error_code !== 'OFFLINE_REVISION_CONFLICT';
  return isOld ? { ...operation, state: 'PENDING' } : operation;
}

/** Ignores the history that former app versions leave behind when a refusal is over. */
const refusalHistoryOf = ({ last_error_code, refused }: OfflineAnswerOperation) =>
  last_error_code === undefined ? undefined : refused;

interface SendingLimits {
  /** Ids of answers and executions that aren't tried again in this run. */
  skippedIds: ReadonlySet<string>;
  onlyNews: boolean;
  backoff: RefusalBackoff;
}

const compareByRefusalTime = (one: OfflineAnswerOperation, other: OfflineAnswerOperation) =>
  compareByLastRefusal(refusalHistoryOf(one), refusalHistoryOf(other));

export function findNextAnswerToSend(
  operations: readonly OfflineAnswerOperation[],
  { skippedIds, onlyNews, backoff }: SendingLimits,
): OfflineAnswerOperation | undefined {
  // executions take turns, as the refused answers of one execution mostly have the same cause
  const latest = new Map(
    operations
      .toSorted(compareByRefusalTime)
      .map((operation) => [operation.execution_id, refusalHistoryOf(operation)]),
  );
  const turnOf = (operation: OfflineAnswerOperation) =>
    refusalHistoryOf(operation) && latest.get(operation.execution_id);
  return operations
    .filter(
      (operation) =>
        operation.state === 'PENDING' &&
        !skippedIds.has(operation.operation_id) &&
        !skippedIds.has(operation.execution_id) &&
        !(onlyNews && isAnswerRefused(operation)) &&
        backoff.canSendNow(refusalHistoryOf(operation)),
    )
    .sort(
      (one, other) => compareByLastRefusal(turnOf(one), turnOf(other)) || compareByRefusalTime(one, other),
    )[0];
}

/**
 * Changes the refusal history of refused answers; `undefined` ends the backoff. Returns null if nothing has changed.
 */
export function updateRefusalHistories(
  operations: readonly OfflineAnswerOperation[],
  updateHistory: (refused: RefusalHistory, operation: OfflineAnswerOperation) => RefusalHistory | undefined,
): OfflineAnswerOperation[] | null {
  const changed = operations.map((operation) => {
    const before = refusalHistoryOf(operation);
    const refused = before && updateHistory(before, operation);
    return refused === before ? operation : { ...operation, refused };
  });
  return changed.some((operation, place) => operation !== operations[place]) ? changed : null;
}
