/** Builds the request for an answer in the outbox, and interprets the response. */
import { apiPath } from '../../client/apiPath';
import { normaliseError, UNKNOWN_ERROR_TEXT } from '../../client/errors';
import { type ExecutionAnswer, executionAnswer } from '../../form/records/executionRecords';
import { isSha256Hex } from '../../text/data/digests';
import { hasSameMemberValues, isRecord } from '../../text/data/records';
import { parse } from '../../text/data/schema';
import { EXECUTION_GONE, toRefusal } from '../refusals';
import type { OutboxRequest } from '../transports/executionTransports';
import type { StatusAndBody } from '../transports/requests';
import { type OfflineAnswerOperation, type OfflineReceipt, offlineReceipt } from './outboxRecords';

export function buildAnswerRequest(operation: OfflineAnswerOperation, grant: string): OutboxRequest {
  const { execution_id: id, response_id: response, protocol, operation_id, base_revision } = operation;
  const { question_id, answer_type, pending_start } = operation;
  return {
    method: operation.method,
    path: response ? apiPath`/execucoes/${id}/respostas/${response}` : apiPath`/execucoes/${id}/respostas`,
    body: {
      ...operation.payload,
      offline: {
        protocol,
        operation_id,
        base_revision,
        ...(protocol === 2 && { question_id, answer_type }),
        ...(pending_start && { pending_start }),
      },
    },
    headers: { 'X-Tovalin-Offline-Grant': grant },
  };
}

export type SendingOutcome =
  | { kind: 'confirmed'; receipt: OfflineReceipt; answer: ExecutionAnswer }
  /**
   * Another user has changed the answer, or the execution has ended, so the answer stays on the phone and is never sent
   * again.
   */
  | { kind: 'refusedForGood'; code: string; message: string }
  /** The server has refused the answer. It is retried, and the worker sees the explanation. */
  | { kind: 'refused'; code: string; message: string; status?: number; mayHaveArrived?: boolean }
  /** The server has responded, but didn't confirm that it has the answer. */
  | { kind: 'unconfirmed' }
  /** No answer can be sent at present. */
  | { kind: 'later'; reason: string };

/** Some servers send the receipt beside the answer. What the response lacks is taken from the request. */
export function interpretAnswerResponse(
  operation: OfflineAnswerOperation,
  { status, data }: StatusAndBody,
): SendingOutcome {
  const body = isRecord(data) ? data : {};
  const told = isRecord(body.data) ? body.data : body;
  const receipt = parse(offlineReceipt, told.offline_receipt ?? body.offline_receipt);
  const { payload, question_id: pergunta_id } = operation;
  const answer = parse(executionAnswer, { ...payload, ...told, id: receipt?.response_id, pergunta_id });
  const isTaken = receipt && answer && [200, 201].includes(status) && isReceiptForAnswer(operation, receipt);
  return isTaken ? { kind: 'confirmed', receipt, answer } : { kind: 'unconfirmed' };
}

function isReceiptForAnswer(operation: OfflineAnswerOperation, receipt: OfflineReceipt): boolean {
  const { protocol, operation_id, base_revision, pending_start } = operation;
  const isStarted =
    receipt.pending_start === true &&
    receipt.execution_status === 'EM_ANDAMENTO' &&
    receipt.started_at !== undefined;
  return (
    hasSameMemberValues(receipt, { state: 'CONFIRMED', protocol, operation_id, base_revision }) &&
    isSha256Hex(receipt.result_revision) &&
    (!pending_start || isStarted)
  );
}

/**
 * The answer that was to be changed no longer exists on the server. It is created anew when the worker changes it or
 * finishes the execution.
 */
const ANSWER_MISSING = 'ANSWER_NOT_FOUND';

export const isAnswerMissingOnServer = ({ state, last_error_code }: OfflineAnswerOperation) =>
  state !== 'CONFIRMED' && last_error_code === ANSWER_MISSING;

/** Codes for refusals that have none, by status. */
const DEFAULT_CODES: Partial<Record<number, string>> = {
  401: 'OFFLINE_AUTHORIZATION_DENIED',
  403: 'OFFLINE_AUTHORIZATION_DENIED',
  409: 'OFFLINE_REVISION_CONFLICT',
};

const DEFAULT_CONFLICT = 'Conflito de revisão com o servidor. Resposta local preservada.';

/** Statuses by which the server refuses the content: it doesn't have the answer, and wants a corrected one. */
const CONTENT_REFUSED: readonly unknown[] = [400, 413, 422];

export function interpretAnswerFailure(
  { response_id, is_unanswered }: OfflineAnswerOperation,
  failure: unknown,
): SendingOutcome {
  const { blocks, status, sentence: message, ...refusal } = toRefusal(failure);
  const code = normaliseError(failure).code ?? DEFAULT_CODES[status ?? 0] ?? refusal.code;
  if (blocks === 'everything') return { kind: 'later', reason: status ? code : 'NETWORK_UNAVAILABLE' };
  if (status === 404 && response_id && code !== EXECUTION_GONE) {
    return { kind: 'refused', code: ANSWER_MISSING, message };
  }
  if (status === 409) {
    return {
      kind: 'refusedForGood',
      code,
      message: message === UNKNOWN_ERROR_TEXT ? DEFAULT_CONFLICT : message,
    };
  }
  const mayHaveArrived = is_unanswered && !CONTENT_REFUSED.includes(status);
  return { kind: 'refused', code, message, status, mayHaveArrived };
}

/** The execution was finished, cancelled or rejected elsewhere. */
export const EXECUTION_CLOSED = 'EXECUTION_NOT_OPEN';

/**
 * Whether the execution was deleted or given to another worker, so that all its other answers would be refused, too.
 */
export const isExecutionNotFound = (outcome: SendingOutcome) =>
  outcome.kind === 'refused' && outcome.code === EXECUTION_GONE;

/** Whether the code says that the execution has ended. The worker may then discard the refused work. */
export const isExecutionEndedCode = (code: string | null | undefined) =>
  code === EXECUTION_GONE || code === EXECUTION_CLOSED;

export const isAnswerOfEndedExecution = ({ last_error_code }: OfflineAnswerOperation) =>
  isExecutionEndedCode(last_error_code);
