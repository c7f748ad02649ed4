/*
 * Decides which files of an upload are attached to the execution, then attaches them. decideMedia
 * matches the package's items with files that the phone uploaded beforehand, and throws if one of
 * them is incomplete. applyMedia takes the resulting list and, for drafts, first removes files
 * that the phone no longer lists. The decisions must be complete before anything is applied, since
 * both steps work on the same execution.midias.
 */
import { sanitizeFileName } from '../../../../src/form/fileChecks';
import type { DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Clock } from '../../clock';
import type { Execution, MediaUpload } from '../../data/executions';
import { findQuestion } from '../../executions/filling/answers';
import { addMedia, getOrCreateAnswerId, mediaOfQuestion, toStoredFile } from '../../executions/filling/media';
import { Failure } from '../../http/failures';
import { findUpload, isUploadComplete } from '../phoneUploads';
import type { ReportedMedia } from './report';

interface DecidedMedia extends ReportedMedia {
  /** The uploaded file, or null if the execution already has it. */
  upload: MediaUpload | null;
}

/**
 * As with answers: drafts replace the files of a question; an upload without earlier drafts only adds files to
 * questions that have none.
 */
export function decideMedia(execution: Execution, request: DbFirstRequest): DecidedMedia[] {
  return (request.original_package.media_items ?? []).map((item) => {
    const question = findQuestion(execution.record, item.question_id);
    const isHeld = execution.midias.some(
      ({ client_upload_id }) => client_upload_id === item.client_upload_id,
    );
    // Tested before the upload is looked up, so a file that is already attached needs no staged
    // upload any more.
    if (isHeld) return { item, question, decision: 'EQUIVALENT', upload: null };
    const upload = findUpload(execution, item);
    if (!upload || !isUploadComplete(upload)) {
      throw new Failure(424, 'MEDIA_NOT_STAGED', 'Um dos arquivos ainda não foi enviado.');
    }
    // Looks at the files from before this upload. Two new photos for an empty question are
    // therefore both APPLIED; if the first were attached at once, the second would become
    // KEEP_DATABASE.
    const isFree = request.draft_sync !== undefined || mediaOfQuestion(execution, question).length === 0;
    return { item, question, decision: isFree ? 'APPLIED' : 'KEEP_DATABASE', upload };
  });
}

export function applyMedia(
  clock: Clock,
  execution: Execution,
  treated: DecidedMedia[],
  { draft_sync }: DbFirstRequest,
): void {
  if (draft_sync) {
    // Includes items of every decision, so files already attached survive. If the execution holds
    // a and b and the draft lists b and c, a is removed here, b stays and c is added below. Files
    // that belong to no answer are left alone.
    const kept = new Set(treated.map(({ item }) => item.client_upload_id));
    execution.midias = execution.midias.filter(
      ({ resposta_id, client_upload_id }) => resposta_id === null || kept.has(client_upload_id ?? ''),
    );
  }
  for (const { item, question, decision, upload } of treated) {
    if (decision !== 'APPLIED' || !upload) continue;
    addMedia(clock, execution, getOrCreateAnswerId(clock, execution, question), {
      tipo: item.tipo,
      nome_arquivo: sanitizeFileName(item.name),
      client_upload_id: item.client_upload_id,
      arquivo: toStoredFile(clock, upload.bytes),
    });
  }
}
