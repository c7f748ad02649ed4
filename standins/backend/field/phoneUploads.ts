/**
 * Photos, signatures and files from phones: sent in chunks, so that a lost connection costs one chunk and not the whole
 * file. Browsers send whole files (`executions/filling/browserUploads.ts`).
 */
import { createHash, randomUUID } from 'node:crypto';
import { isOpenExecutionStatus } from '../../../src/form/access/executionAccess';
import { isMediaType } from '../../../src/form/questionTypes';
import type { UploadSession } from '../../../src/form/records/uploadRecords';
import { isSha256Hex } from '../../../src/text/data/digests';
import { isUuid } from '../../../src/text/data/identifiers';
import type { Clock } from '../clock';
import type { Execution, MediaUpload } from '../data/executions';
import { listQuestions } from '../executions/filling/answers';
import { assertFileAllowed } from '../executions/filling/media';
import type { Body } from '../http/body';
import { conflict, Failure, refusedValue } from '../http/failures';

/**
 * Told to the phone with each session as chunk_size. A file of 900,000 bytes goes in two chunks,
 * of 524,288 and 375,712 bytes.
 */
const CHUNK_SIZE = 524_288;

/**
 * Also means that the checksum matched, because storeChunk keeps the last chunk only then. A new
 * session is never complete, as total_bytes is above 0.
 */
export const isUploadComplete = ({ bytes, total_bytes }: MediaUpload) => bytes.length === total_bytes;

type FileKey = Pick<MediaUpload, 'client_upload_id' | 'sha256'>;

/**
 * Both values must match, so a file whose content changed under the same client_upload_id gets a
 * session of its own and isn't appended to the old bytes.
 */
export const findUpload = ({ campo }: Execution, { client_upload_id, sha256 }: FileKey) =>
  campo.envios_midia.find(
    (upload) => upload.client_upload_id === client_upload_id && upload.sha256 === sha256,
  );

/** Returns the existing session of the same file, if any, so that the phone continues where it stopped. */
export function openUploadSession(clock: Clock, execution: Execution, body: Body): MediaUpload {
  const { media_type, total_bytes, sha256, client_upload_id } = {
    media_type: body.value('media_type'),
    total_bytes: body.value('total_bytes'),
    sha256: body.value('sha256'),
    client_upload_id: body.value('client_upload_id'),
  };
  // The values are unknown until here. The guards also narrow their types for the code below;
  // Number.isInteger doesn't, hence the Number() calls.
  const isSound =
    isMediaType(media_type) &&
    isUuid(client_upload_id) &&
    isSha256Hex(sha256) &&
    Number.isInteger(total_bytes) &&
    Number(total_bytes) > 0;
  if (!isSound) throw refusedValue('O arquivo não pôde ser identificado.');
  const file = { name: body.text('filename'), type: body.text('mime_type'), size: Number(total_bytes) };
  const question = listQuestions(execution.record.formulario_snapshot).find(
    ({ id }) => id === body.value('question_id'),
  );
  // whether the form still has the question, and how many files it has, is checked when the execution itself is
  // uploaded
  if (question) assertFileAllowed(question, media_type, file, 0);
  // Comes after the checks, so a resumed upload passes them again. The session found keeps the
  // name, type and times of its first opening.
  const found = findUpload(execution, { client_upload_id, sha256 });
  if (found) return found;
  const upload: MediaUpload = {
    session_id: randomUUID(),
    client_upload_id,
    media_type,
    filename: file.name,
    total_bytes: file.size,
    sha256,
    captured_at: body.optionalText('captured_at'),
    created_at: clock.timestamp(),
    bytes: Buffer.alloc(0),
  };
  execution.campo.envios_midia.push(upload);
  return upload;
}

/**
 * Appends one chunk. Either all checks pass and the bytes grow, or an error is thrown. With
 * 900,000 bytes in total and 524,288 received, a chunk of 375,712 at offset 524,288 completes the
 * file.
 */
export function storeChunk(upload: MediaUpload, offset: number, sha256: unknown, chunk: Buffer): void {
  // Chunks are taken only in order and without gaps. One that is already stored is refused too,
  // and the phone learns the right offset by opening the session again.
  if (offset !== upload.bytes.length) {
    throw conflict('O envio continua de outro ponto.', 'MEDIA_CHUNK_OFFSET_CONFLICT');
  }
  const isWhole = offset + chunk.length === upload.total_bytes;
  // Leaves the received bytes as they are, so the phone can send this chunk again at the same
  // offset.
  if (digestOfBytes(chunk) !== sha256 || offset + chunk.length > upload.total_bytes)
    throw damagedChunkError();
  const bytes = Buffer.concat([upload.bytes, chunk]);
  // Each chunk matched its own digest, so nothing shows which one is wrong. All bytes are dropped,
  // and the same session starts again at offset 0.
  if (isWhole && digestOfBytes(bytes) !== upload.sha256) {
    upload.bytes = Buffer.alloc(0);
    throw damagedChunkError();
  }
  upload.bytes = bytes;
}

const digestOfBytes = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

const damagedChunkError = () =>
  new Failure(400, 'MEDIA_CHUNK_INVALID', 'Parte do arquivo chegou danificada. Tente novamente.');

/**
 * Only RECEIVING asks for more bytes; in the other states the phone has nothing left to send for
 * this file.
 */
export function toUploadSession(execution: Execution, upload: MediaUpload): Required<UploadSession> {
  const status = uploadStatusOf(execution, upload);
  return {
    session_id: upload.session_id,
    status,
    upload_needed: status === 'RECEIVING',
    received_bytes: upload.bytes.length,
    chunk_size: CHUNK_SIZE,
  };
}

/**
 * The order decides: once the execution is closed, even an unfinished upload is
 * EXECUTION_TERMINAL. A complete file is STAGED until the execution's midias has an entry with its
 * client_upload_id, and COMMITTED from then on.
 */
function uploadStatusOf({ record, midias }: Execution, upload: MediaUpload): UploadSession['status'] {
  if (!isOpenExecutionStatus(record.status)) return 'EXECUTION_TERMINAL';
  if (!isUploadComplete(upload)) return 'RECEIVING';
  const isCommitted = midias.some(({ client_upload_id }) => client_upload_id === upload.client_upload_id);
  return isCommitted ? 'COMMITTED' : 'STAGED';
}
