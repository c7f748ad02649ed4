/** What one queued answer says to the server, and what its reply means for the queue. */
import { apiPath } from '../../client/apiPath';
import { isSha256Hex } from '../../text/data/digests';
import { isRecord } from '../../text/data/records';
import { EXECUTION_GONE, refusalOf } from '../refusals';
import type { QueuedRequest } from '../transports/executionTransports';
import type { StatusAndBody } from '../transports/requests';
import type { OfflineAnswerOperation, OfflineReceipt } from './outboxRecords';

export function requestOf(operation: OfflineAnswerOperation, grant: string): QueuedRequest {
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
  | { kind: 'confirmed'; receipt: OfflineReceipt; answer: Record<string, unknown> }
  /** Somebody else has changed it, or ended the execution: it stays on the phone for good. */
  | { kind: 'conflict'; code: string; message: string }
  /** It stands in view with the server's sentence, and goes out again with the next run. */
  | { kind: 'refused'; code: string; message: string }
  /** The server has answered, but not that it holds the answer now. */
  | { kind: 'unconfirmed' }
  /** Sending has to stop for now. */
  | { kind: 'later'; reason: string };

export function judgeReply(operation: OfflineAnswerOperation, reply: StatusAndBody): SendingOutcome {
  const body = isRecord(reply.data) ? reply.data : {};
  const answer = isRecord(body.data) ? body.data : body;
  const receipt = answer.offline_receipt ?? body.offline_receipt;
  const isTaken = [200, 201].includes(reply.status) && isReceiptOf(receipt, operation);
  return isTaken ? { kind: 'confirmed', receipt, answer } : { kind: 'unconfirmed' };
}

function isReceiptOf(receipt: unknown, operation: OfflineAnswerOperation): receipt is OfflineReceipt {
  if (!isRecord(receipt)) return false;
  const isStarted =
    receipt.pending_start === true &&
    receipt.execution_status === 'EM_ANDAMENTO' &&
    Boolean(receipt.started_at);
  return (
    receipt.state === 'CONFIRMED' &&
    receipt.protocol === operation.protocol &&
    receipt.operation_id === operation.operation_id &&
    receipt.base_revision === operation.base_revision &&
    Boolean(receipt.response_id) &&
    isSha256Hex(receipt.result_revision) &&
    (!operation.pending_start || isStarted)
  );
}

/** The server no longer has the answer that was to be changed: the form that is open next creates it anew. */
const ANSWER_LOST = 'ANSWER_NOT_FOUND';

export const isAnswerLost = ({ state, last_error_code }: OfflineAnswerOperation) =>
  state !== 'CONFIRMED' && last_error_code === ANSWER_LOST;

export function judgeFailure({ response_id }: OfflineAnswerOperation, failure: unknown): SendingOutcome {
  const { holds, status, code, sentence: message } = refusalOf(failure);
  if (holds === 'everything') return { kind: 'later', reason: status ? code : 'NETWORK_UNAVAILABLE' };
  if (status === 404 && response_id && code !== EXECUTION_GONE) {
    return { kind: 'refused', code: ANSWER_LOST, message };
  }
  return { kind: status === 409 ? 'conflict' : 'refused', code, message };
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
