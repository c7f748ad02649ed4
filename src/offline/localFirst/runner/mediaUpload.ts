/**
 * Uploads photos, signatures and files before the request that refers to them. They are sent in chunks, and an
 * interrupted upload resumes at the offset that the server reports.
 */
import { normaliseError } from '../../../client/errors';
import type { DbFirstRequest, PackageMediaItem, UploadSession } from '../../../form/records/uploadRecords';
import { base64ToBytes } from '../../../text/data/base64';
import { CodedError } from '../../../text/data/codedErrors';
import type { LocalFirstDeps } from './localWork';

export interface UploadProgress {
  mediaId: string;
  sessionId?: string;
  uploadedBytes: number;
  staged: boolean;
}

interface MediaUpload {
  request: DbFirstRequest;
  grant: string;
  deps: Pick<LocalFirstDeps, 'phone' | 'uploads'>;
  onProgress?: (progress: UploadProgress) => Promise<unknown>;
  /** Throws if the upload should stop, as the connection is lost or the user has changed. */
  assertOnline(): void;
}

const DEFAULT_CHUNK_BYTES = 524_288;
const MIN_CHUNK_BYTES = 1024;
const MIN_CHUNK_BYTES_AFTER_FAILURE = 32_768;
/** Stops an upload to a server that accepts chunks but doesn't keep them: it would never end. */
const MAX_RESPONSES_WITHOUT_PROGRESS = 5;

/**
 * Size limit of the next chunk. A lost connection halves it, as a large chunk would never get through a connection that
 * breaks every few seconds. It is doubled while the connection uploads more than that in a second.
 */
let chunkBytesLimit = Number.POSITIVE_INFINITY;

/** Ends the media upload, as the server has closed the execution. The request that is sent next returns the reason. */
class ExecutionClosedError extends Error {}

const isUploadComplete = ({ upload_needed, status }: UploadSession) =>
  !upload_needed || status === 'STAGED' || status === 'COMMITTED';

export async function uploadOfflineMedia(upload: MediaUpload): Promise<void> {
  try {
    for (const item of upload.request.original_package.media_items ?? []) await uploadMediaItem(upload, item);
  } catch (failure) {
    if (!(failure instanceof ExecutionClosedError)) throw failure;
  }
}

async function uploadMediaItem(upload: MediaUpload, item: PackageMediaItem): Promise<void> {
  upload.assertOnline();
  let session = await openUploadSession(upload, item);
  let stalledResponses = 0;
  while (!isUploadComplete(session) && receivedByteCount(session) < item.size) {
    await reportUploadProgress(upload, item, session);
    const next = await uploadNextChunk(upload, item, session);
    stalledResponses =
      isUploadComplete(next) || receivedByteCount(next) > receivedByteCount(session)
        ? 0
        : stalledResponses + 1;
    if (stalledResponses === MAX_RESPONSES_WITHOUT_PROGRESS) throw new CodedError('MEDIA_UPLOAD_STALLED');
    session = next;
  }
  await reportUploadProgress(upload, item, session);
}

async function openUploadSession(
  { request, grant, deps }: MediaUpload,
  item: PackageMediaItem,
): Promise<UploadSession> {
  const { binding, package_id } = request.original_package;
  const opened = await deps.uploads.initSession(
    binding.executionId,
    {
      operation_id: request.operation_id,
      package_id,
      question_id: item.question_id,
      client_upload_id: item.client_upload_id,
      media_type: item.tipo,
      filename: item.name,
      mime_type: item.mime,
      total_bytes: item.size,
      sha256: item.sha256,
      captured_at: item.captured_at ?? null,
      latitude: item.latitude ?? null,
      longitude: item.longitude ?? null,
    },
    grant,
    binding.serverId,
  );
  return assertExecutionAcceptsUploads(opened);
}

async function uploadNextChunk(
  upload: MediaUpload,
  item: PackageMediaItem,
  session: UploadSession,
): Promise<UploadSession> {
  const { grant, deps } = upload;
  const { binding } = upload.request.original_package;
  const { executionId, serverId, usuarioId, empresaId } = binding;
  const { session_id: id } = session;
  if (!id) throw new CodedError('MEDIA_SESSION_INVALID');
  const offset = receivedByteCount(session);
  const chunkBytes = Math.min(session.chunk_size || DEFAULT_CHUNK_BYTES, chunkBytesLimit);
  upload.assertOnline();
  const { chunkBase64, chunkSha256 } = await deps.phone.readMediaChunk({
    serverId,
    usuarioId,
    empresaId,
    mediaId: item.media_id,
    offset,
    maxBytes: Math.max(MIN_CHUNK_BYTES, chunkBytes),
  });
  const bytes = base64ToBytes(chunkBase64);
  if (bytes.length === 0) throw new CodedError('OFFLINE_MEDIA_CHUNK_EMPTY');
  upload.assertOnline();
  const start = performance.now();
  try {
    const told = await deps.uploads.putChunk(executionId, id, offset, chunkSha256, bytes, grant, serverId);
    const bytesPerSecond = (bytes.length / (performance.now() - start)) * 1000;
    if (bytesPerSecond > chunkBytesLimit) chunkBytesLimit *= 2;
    return assertExecutionAcceptsUploads({ ...session, received_bytes: offset + bytes.length, ...told });
  } catch (failure) {
    const { status, code, isNetworkError } = normaliseError(failure);
    if (isNetworkError) chunkBytesLimit = Math.max(MIN_CHUNK_BYTES_AFTER_FAILURE, Math.floor(chunkBytes / 2));
    if (status !== 409 || code !== 'MEDIA_CHUNK_OFFSET_CONFLICT') throw failure;
    const told = await deps.uploads.getSession(executionId, id, grant, serverId);
    return assertExecutionAcceptsUploads({ ...session, received_bytes: 0, ...told });
  }
}

function assertExecutionAcceptsUploads(session: UploadSession): UploadSession {
  if (session.status === 'EXECUTION_TERMINAL') throw new ExecutionClosedError();
  return session;
}

const receivedByteCount = ({ received_bytes }: UploadSession) => Math.max(0, received_bytes ?? 0);

async function reportUploadProgress(
  { onProgress }: MediaUpload,
  item: PackageMediaItem,
  session: UploadSession,
): Promise<void> {
  const staged = isUploadComplete(session);
  await onProgress?.({
    mediaId: item.media_id,
    sessionId: session.session_id,
    uploadedBytes: staged ? item.size : receivedByteCount(session),
    staged,
  });
}
