/**
 * The answers in the outbox, as plain lists. They go out in their order, and one that is refused stands in no other's
 * way: it follows when its turn comes. An answer that is changed before the server has taken it waits behind itself, so
 * none is ever sent twice with new content; only where the server has refused it, the new content takes its place.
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

/** Beyond this, answers that the server took long ago go: whoever stores an answer writes all of them again. */
const MAX_CONFIRMED = 500;
const MAX_CONFIRMED_LENGTH = 500_000;

export function enqueueOutboxOperation(
  operations: readonly OfflineAnswerOperation[],
  answer: AnswerToSend,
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
  if (isRefused(waiting) && !waiting.is_unanswered) {
    const operation = newOperation(answer, now);
    return { operations: replaced(operations, operation, waiting), operation };
  }
  if (waiting.protocol !== protocol || (protocol === 2 && waiting.answer_type !== answerType)) {
    refuse('OFFLINE_PROTOCOL_MISMATCH', 'Há uma operação anterior desta pergunta aguardando sincronização.');
  }
  if (waiting.pending_start !== pendingStart) {
    refuse('OFFLINE_PROTOCOL_MISMATCH', 'O estado de início mudou desde a preparação.');
  }
  const isConflict = waiting.state === 'CONFLICT';
  const operation = {
    ...(isConflict ? waiting : withoutRefusal(waiting)),
    next_draft: sentPayload(answer),
    updated_at: now,
  };
  return { operations: replaced(operations, operation), operation };
}

function refuse(code: string, message: string): never {
  throw new OutboxError(code, message, true);
}

function newOperation(answer: AnswerToSend, now: string): OfflineAnswerOperation {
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
const sentPayload = ({ protocol, payload }: AnswerToSend): AnswerPayload =>
  protocol === 2
    ? structuredClone(payload)
    : { pergunta_id: payload.pergunta_id, valor_texto: payload.valor_texto ?? null };

export const replaced = (
  operations: readonly OfflineAnswerOperation[],
  changed: OfflineAnswerOperation,
  { operation_id }: OfflineAnswerOperation = changed,
) => operations.map((operation) => (operation.operation_id === operation_id ? changed : operation));

/** The server has refused it as it is, and gets it again now and then. */
export const isRefused = ({ state, last_error_code }: OfflineAnswerOperation) =>
  state === 'PENDING' && last_error_code !== undefined;

function withoutRefusal(operation: OfflineAnswerOperation): OfflineAnswerOperation {
  const { last_error_code: _, last_error_message: __, refused: ___, ...others } = operation;
  return others;
}

function withoutOldest(operations: readonly OfflineAnswerOperation[]): OfflineAnswerOperation[] {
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
  kind: 'conflict' | 'refused';
  code: string;
  message: string;
  status?: number;
  /** With an earlier try, whose response got lost. */
  mayHaveArrived?: boolean;
}

/**
 * What was answered since the server was asked takes the place of what it has refused. If it may hold that all the same,
 * it would take the new one for somebody else's: then the old one goes out again first.
 */
export function refuseOutboxOperation(
  operations: readonly OfflineAnswerOperation[],
  operation: OfflineAnswerOperation,
  { kind, code, message, status, mayHaveArrived = false }: AnswerRefusal,
  now: string,
): OfflineAnswerOperation[] {
  const { is_unanswered: _, ...others } = operation;
  const answered = mayHaveArrived ? operation : others;
  const told = { ...answered, last_error_code: code, last_error_message: message, updated_at: now };
  if (kind === 'conflict') {
    return replaced(operations, { ...told, state: 'CONFLICT', is_final: true });
  }
  const { next_draft } = operation;
  return next_draft && !mayHaveArrived
    ? replaced(operations, followUp(operation, next_draft, now), operation)
    : replaced(operations, {
        ...told,
        state: 'PENDING',
        refused: addRefusal(refusedSoFar(operation), Date.parse(now), status),
      });
}

const followUp = (operation: OfflineAnswerOperation, payload: AnswerPayload, now: string) =>
  newOperation(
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

/** What was answered meanwhile follows at once, on top of what the server now holds. */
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
  const settled = replaced(awakenedBy(operation, operations), confirmed);
  if (!operation.next_draft) return settled;
  const held = { ...operation, response_id, base_revision, pending_start: undefined };
  return [...settled, followUp(held, operation.next_draft, now)];
}

/** What the server has refused and now takes was mended, and perhaps all of its execution with it. */
function awakenedBy(taken: OfflineAnswerOperation, operations: readonly OfflineAnswerOperation[]) {
  if (!refusedSoFar(taken)) return operations;
  const awakened = withRests(operations, (refused, { execution_id }) =>
    execution_id === taken.execution_id ? { ...refused, last: 0 } : refused,
  );
  return awakened ?? operations;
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

/** Phones hold conflicts from when any refusal was taken for the last word: those are sent again. */
export function withoutOldConflict(operation: OfflineAnswerOperation): OfflineAnswerOperation {
  const { state, is_final, last_error_code } = operation;
  // one that somebody else has changed was a conflict then, too
  const isOld = state === 'CONFLICT' && !is_final && last_error_code !== 'OFFLINE_REVISION_CONFLICT';
  return isOld ? { ...operation, state: 'PENDING' } : operation;
}

/** Former versions forget a refusal, and leave this behind. */
const refusedSoFar = ({ last_error_code, refused }: OfflineAnswerOperation) =>
  last_error_code === undefined ? undefined : refused;

interface Sending {
  /** Answers and executions that the server has just refused. */
  passedOver: ReadonlySet<string>;
  onlyNews: boolean;
  backoff: RefusalBackoff;
}

const byOwnTurn = (one: OfflineAnswerOperation, other: OfflineAnswerOperation) =>
  compareByLastRefusal(refusedSoFar(one), refusedSoFar(other));

export function nextToSend(
  operations: readonly OfflineAnswerOperation[],
  { passedOver, onlyNews, backoff }: Sending,
): OfflineAnswerOperation | undefined {
  // the executions take turns: what is refused of one is mostly refused for one reason, and another may be mended
  const latest = new Map(
    operations.toSorted(byOwnTurn).map((operation) => [operation.execution_id, refusedSoFar(operation)]),
  );
  const turnOf = (operation: OfflineAnswerOperation) =>
    refusedSoFar(operation) && latest.get(operation.execution_id);
  return operations
    .filter(
      (operation) =>
        operation.state === 'PENDING' &&
        !passedOver.has(operation.operation_id) &&
        !passedOver.has(operation.execution_id) &&
        !(onlyNews && isRefused(operation)) &&
        backoff.allows(refusedSoFar(operation)),
    )
    .sort((one, other) => compareByLastRefusal(turnOf(one), turnOf(other)) || byOwnTurn(one, other))[0];
}

/** Changes how long refused answers rest, to nothing with `undefined`. Null when all of it stays as it was. */
export function withRests(
  operations: readonly OfflineAnswerOperation[],
  restOf: (refused: RefusalHistory, operation: OfflineAnswerOperation) => RefusalHistory | undefined,
): OfflineAnswerOperation[] | null {
  const changed = operations.map((operation) => {
    const before = refusedSoFar(operation);
    const refused = before && restOf(before, operation);
    return refused === before ? operation : { ...operation, refused };
  });
  return changed.some((operation, place) => operation !== operations[place]) ? changed : null;
}
