/** The last draft of an execution that was sent, or is about to be sent, while the worker still fills it. */
import type { DbFirstReceipt, DbFirstRequest } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isRecord } from '../../../text/data/records';
import { type ExecutionEnvelope, isRecordOfExecution, isSameOfflineBinding } from './envelope';
import type { HeadRecord } from './head';

export interface DraftCheckpointRecord extends ExecutionEnvelope<'tovalin.localfirst.draft-checkpoint'> {
  /** Digest of what the worker has entered. A new draft is sent only if this digest changes. */
  content_digest: string;
  request_digest: string;
  request: DbFirstRequest;
}

export interface DraftCheckpoint extends DraftCheckpointRecord {
  /** Null until the server has confirmed the draft. */
  receipt: DbFirstReceipt | null;
}

export async function validateDraftCheckpoint(
  record: unknown,
  head: HeadRecord,
): Promise<DraftCheckpointRecord> {
  const isOwn =
    isRecordOfExecution<DraftCheckpointRecord>(record, 'tovalin.localfirst.draft-checkpoint', head) &&
    isSha256Hex(record.content_digest) &&
    isDraftRequest(record.request, head) &&
    (await digestCanonicalJson(record.request)) === record.request_digest;
  return isOwn ? record : throwCoded('DBFIRST_DRAFT_CHECKPOINT_INVALID');
}

const isDraftRequest = (request: unknown, { binding }: HeadRecord) =>
  isRecord(request) &&
  request.version === 2 &&
  isRecord(request.draft_sync) &&
  request.finish_requested !== true &&
  isRecord(request.original_package) &&
  isSameOfflineBinding(request.original_package.binding, binding);
