/*
 * Checks, stores and finds the photos, signatures and files of an execution. They hang on an
 * answer, not directly on a question, so `getOrCreateAnswerId` supplies an empty answer where none
 * exists yet. A new file is wrapped by `toStoredFile`, checked by `assertFileAllowed` against the
 * number already held, and then appended to `execution.midias` by `addMedia`. The last step checks
 * nothing itself, so the limits hold only if the check runs first.
 */
import { randomUUID } from 'node:crypto';
import { validateAttachmentFile } from '../../../../src/form/fileChecks';
import type { FormQuestion } from '../../../../src/form/records/formRecords';
import type { MediaType } from '../../../../src/form/records/uploadRecords';
import { CodedError } from '../../../../src/text/data/codedErrors';
import { detectPictureType } from '../../../../src/text/data/pictures';
import type { Clock } from '../../clock';
import type { Execution, Media } from '../../data/executions';
import type { StoredFile } from '../../data/files';
import { Failure } from '../../http/failures';
import { findAnswer, parseAnswer, saveAnswer } from './answers';

type NewMedia = Pick<Media, 'tipo' | 'nome_arquivo' | 'client_upload_id' | 'arquivo'>;

/**
 * Changes the execution in place and returns the very object that it now holds. The size is taken
 * from the stored bytes. With a null `resposta_id` the media belongs to the execution alone, and
 * `mediaOfQuestion` won't find it.
 */
export function addMedia(
  clock: Clock,
  execution: Execution,
  resposta_id: string | null,
  media: NewMedia,
): Media {
  const { record } = execution;
  const added: Media = {
    id: randomUUID(),
    empresa_id: record.empresa_id,
    execucao_id: record.id,
    resposta_id,
    tamanho_bytes: media.arquivo.bytes.length,
    created_at: clock.timestamp(),
    deleted_at: null,
    status_sync: null,
    ...media,
  };
  execution.midias.push(added);
  return added;
}

export function mediaOfQuestion({ record, midias }: Execution, { id }: Pick<FormQuestion, 'id'>): Media[] {
  const answer = findAnswer(record, id);
  return answer ? midias.filter(({ resposta_id }) => resposta_id === answer.id) : [];
}

/** Files are attached to an answer, so a question without one gets an empty answer. */
export const getOrCreateAnswerId = (clock: Clock, { record }: Execution, question: FormQuestion): string =>
  (findAnswer(record, question.id) ?? saveAnswer(clock, record, question, parseAnswer(question, {}))).id;

/** Uses the client's own validation, so both allow the same files. */
export function assertFileAllowed(
  question: FormQuestion,
  type: MediaType,
  file: { name: string; type: string; size: number },
  heldCount: number,
): void {
  try {
    validateAttachmentFile(question, type, file, heldCount);
  } catch (failure) {
    // Only coded errors are refusals of the file. Others pass unchanged, so that a programming
    // error doesn't look like a bad upload.
    throw failure instanceof CodedError ? toFailure(failure) : failure;
  }
}

function toFailure({ code, message }: CodedError): Failure {
  // Tested first, so a code with this ending gets 413 even if it starts with MAX_. Other MAX_
  // codes reach the client as they are, and the rest become INVALID_MEDIA_TYPE.
  if (code.endsWith('FILE_TOO_LARGE')) return new Failure(413, 'FILE_TOO_LARGE', message);
  return new Failure(422, code.startsWith('MAX_') ? code : 'INVALID_MEDIA_TYPE', message);
}

export const toStoredFile = (clock: Clock, bytes: Buffer): StoredFile => ({
  bytes,
  tipo: detectContentType(bytes),
  updated_at: clock.timestamp(),
});

/** Detected from the first bytes. Browsers download files of unknown type instead of displaying them. */
function detectContentType(bytes: Buffer): string {
  // Latin-1 maps each byte to one character, so this compares exactly five bytes. A shorter file
  // just doesn't match.
  const isPdf = bytes.toString('latin1', 0, 5) === '%PDF-';
  return detectPictureType(bytes) ?? (isPdf ? 'application/pdf' : 'application/octet-stream');
}
