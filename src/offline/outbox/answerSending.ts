/** What an answer in the outbox says to the server, and what the response means for it. */
import { apiPath } from '../../client/apiPath';
import { normaliseError, UNKNOWN_ERROR_TEXT } from '../../client/errors';
import { type ExecutionAnswer, executionAnswer } from '../../form/records/executionRecords';
import { isSha256Hex } from '../../text/data/digests';
import { hasMemberValues, isRecord } from '../../text/data/records';
import { parse } from '../../text/data/schema';
import { EXECUTION_GONE, refusalOf } from '../refusals';
import type { OutboxRequest } from '../transports/executionTransports';
import type { StatusAndBody } from '../transports/requests';
import { type OfflineAnswerOperation, type OfflineReceipt, offlineReceipt } from './outboxRecords';

export function requestOf(operation: OfflineAnswerOperation, grant: string): OutboxRequest {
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
  /** Somebody else has changed it, or ended the execution: it stays on the phone for good. */
  | { kind: 'conflict'; code: string; message: string }
  /** It stands in view with the server's sentence, and goes out again with the next run. */
  | { kind: 'refused'; code: string; message: string; status?: number; mayHaveArrived?: boolean }
  /** The server has responded, but doesn't say that it holds the answer now. */
  | { kind: 'unconfirmed' }
  /** Sending has to stop for now. */
  | { kind: 'later'; reason: string };

/** The answer comes with its receipt, which some servers lay beside it. What they don't say of it is as it was sent. */
export function judgeResponse(
  operation: OfflineAnswerOperation,
  { status, data }: StatusAndBody,
): SendingOutcome {
  const body = isRecord(data) ? data : {};
  const told = isRecord(body.data) ? body.data : body;
  const receipt = parse(offlineReceipt, told.offline_receipt ?? body.offline_receipt);
  const { payload, question_id: pergunta_id } = operation;
  const answer = parse(executionAnswer, { ...payload, ...told, id: receipt?.response_id, pergunta_id });
  const isTaken = receipt && answer && [200, 201].includes(status) && isReceiptFor(operation, receipt);
  return isTaken ? { kind: 'confirmed', receipt, answer } : { kind: 'unconfirmed' };
}

function isReceiptFor(operation: OfflineAnswerOperation, receipt: OfflineReceipt): boolean {
  const { protocol, operation_id, base_revision, pending_start } = operation;
  const isStarted =
    receipt.pending_start === true &&
    receipt.execution_status === 'EM_ANDAMENTO' &&
    receipt.started_at !== undefined;
  return (
    hasMemberValues(receipt, { state: 'CONFIRMED', protocol, operation_id, base_revision }) &&
    isSha256Hex(receipt.result_revision) &&
    (!pending_start || isStarted)
  );
}

/** The server no longer has the answer that was to be changed: the form that is open next creates it anew. */
const ANSWER_LOST = 'ANSWER_NOT_FOUND';

export const isAnswerLost = ({ state, last_error_code }: OfflineAnswerOperation) =>
  state !== 'CONFIRMED' && last_error_code === ANSWER_LOST;

/** What a refusal without a code means. */
const UNSAID_CODES: Partial<Record<number, string>> = {
  401: 'OFFLINE_AUTHORIZATION_DENIED',
  403: 'OFFLINE_AUTHORIZATION_DENIED',
  409: 'OFFLINE_REVISION_CONFLICT',
};

const UNSAID_CONFLICT = 'Conflito de revisão com o servidor. Resposta local preservada.';

/** What the server says of the answer itself: it doesn't have it, and wants another. */
const CONTENT_REFUSED: readonly unknown[] = [400, 413, 422];

export function judgeFailure(
  { response_id, is_unanswered }: OfflineAnswerOperation,
  failure: unknown,
): SendingOutcome {
  const { blocks, status, sentence: message, ...refusal } = refusalOf(failure);
  const code = normaliseError(failure).code ?? UNSAID_CODES[status ?? 0] ?? refusal.code;
  if (blocks === 'everything') return { kind: 'later', reason: status ? code : 'NETWORK_UNAVAILABLE' };
  if (status === 404 && response_id && code !== EXECUTION_GONE) {
    return { kind: 'refused', code: ANSWER_LOST, message };
  }
  if (status === 409) {
    return { kind: 'conflict', code, message: message === UNKNOWN_ERROR_TEXT ? UNSAID_CONFLICT : message };
  }
  const mayHaveArrived = is_unanswered && !CONTENT_REFUSED.includes(status);
  return { kind: 'refused', code, message, status, mayHaveArrived };
}

/** Finished, cancelled or rejected elsewhere. */
export const EXECUTION_CLOSED = 'EXECUTION_NOT_OPEN';

/** None of its other answers fares better. */
export const isExecutionGone = (outcome: SendingOutcome) =>
  outcome.kind === 'refused' && outcome.code === EXECUTION_GONE;

/** The work has ended without what was refused: the worker may give it up. */
export const endsExecution = (code: string | null | undefined) =>
  code === EXECUTION_GONE || code === EXECUTION_CLOSED;

export const isExecutionOver = ({ last_error_code }: OfflineAnswerOperation) =>
  endsExecution(last_error_code);
