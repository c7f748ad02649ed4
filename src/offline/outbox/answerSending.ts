/** What one queued answer says to the server, and what its reply means for the queue. */
import { apiPath } from '../../client/apiPath';
import { normaliseError } from '../../client/errors';
import { isSha256Hex } from '../../text/data/digests';
import { isRecord } from '../../text/data/records';
import type { QueuedRequest } from '../transports/executionTransports';
import type { StatusAndBody } from '../transports/requests';
import type { OfflineAnswerOperation, OfflineReceipt } from './outboxRecords';

/** Whatever the same answer meets once may be different next time. */
const PASSING_STATUSES: readonly unknown[] = [401, 403, 408, 429];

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
  /** The server will never take this answer; what was written stays on the phone. */
  | { kind: 'conflict'; code: string; message: string }
  /** Sending has to stop for now. */
  | { kind: 'later'; reason: string };

export function judgeReply(operation: OfflineAnswerOperation, reply: StatusAndBody): SendingOutcome {
  const body = isRecord(reply.data) ? reply.data : {};
  const answer = isRecord(body.data) ? body.data : body;
  const receipt = answer.offline_receipt ?? body.offline_receipt;
  const isTaken = [200, 201].includes(reply.status) && isReceiptOf(receipt, operation);
  return isTaken ? { kind: 'confirmed', receipt, answer } : { kind: 'later', reason: 'NETWORK_UNAVAILABLE' };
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

/** Only a refusal that the server itself has worded is final: a proxy refuses without knowing the answer. */
export function judgeFailure(failure: unknown): SendingOutcome {
  const { status = 0, code, message } = normaliseError(failure);
  const isFinal =
    status === 409 ||
    (status >= 400 &&
      status < 500 &&
      !PASSING_STATUSES.includes(status) &&
      Boolean(code) &&
      code !== 'NOT_FOUND');
  if (isFinal) {
    return {
      kind: 'conflict',
      code: code || 'OFFLINE_REVISION_CONFLICT',
      message: message || 'Conflito de revisão com o servidor. Resposta local preservada.',
    };
  }
  const isRefused = status === 401 || status === 403;
  return {
    kind: 'later',
    reason: isRefused ? code || 'OFFLINE_AUTHORIZATION_DENIED' : 'NETWORK_UNAVAILABLE',
  };
}
