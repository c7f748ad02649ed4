/** Checks picked files against the limits of their question, and explains why some are refused. */
import { errorText } from '../../../../client/errors';
import { assertPhotoCanBeUploaded, hasAllowedFileExtension } from '../../../../form/fileChecks';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { newDraftFileId } from '../../media/draftFiles';
import { getFileLimits } from '../questionTexts';

type PickedFile = Pick<File, 'name' | 'size'>;

/**
 * Generic, so that callers get back their own file objects, while a name and a size are enough for
 * the checks.
 */
export function filterAllowedFiles<Picked extends PickedFile>(
  question: FormQuestion,
  picked: readonly Picked[],
  heldCount: number,
): { accepted: Picked[]; message: string } {
  const { count, megabytes } = getFileLimits(question);
  const accepted: Picked[] = [];
  const messages: string[] = [];
  for (const file of picked) {
    // Refused files don't count. With a limit of 2 and one file held, the first valid file is
    // accepted; the next one finds 1 + 1 places taken and ends the loop, so the limit is reported
    // once and later files aren't examined.
    if (heldCount + accepted.length >= count) {
      messages.push(`Limite de ${count} arquivo(s) atingido.`);
      break;
    }
    const refusal = getFileRefusalReason(file, question, megabytes);
    if (refusal) messages.push(`"${file.name}": ${refusal}`);
    else accepted.push(file);
  }
  return { accepted, message: messages.join(' ') };
}

/**
 * Returns only the first reason found, in the order extension, empty file, size.
 */
function getFileRefusalReason(
  { name, size }: PickedFile,
  question: FormQuestion,
  megabytes: number,
): string | null {
  if (!hasAllowedFileExtension(name, question.tipos_permitidos)) {
    // Takes the part from the last dot: `foto.JPG` gives `.jpg`, and `leia` has no dot and gets
    // the fallback text.
    const extension = /\.[^.]*$/.exec(name)?.[0].toLowerCase() ?? 'sem extensão';
    return `extensão não permitida (${extension}).`;
  }
  if (size === 0) return 'o arquivo está vazio.';
  // A file of exactly the limit passes; for 1 MB that is 1048576 bytes.
  return size > megabytes * 1024 * 1024 ? `tamanho excede o limite de ${megabytes} MB.` : null;
}

export interface RefusedPhoto {
  /**
   * Made up here, since a refused photo never becomes a draft file; it identifies the photo in
   * lists.
   */
  id: string;
  file: File;
  reason: string;
}

/** Checks whether each photo can be sent. `limitEvidenceSelection` checks how many are allowed. */
export async function checkPickedPhotos(question: FormQuestion, picked: readonly File[]) {
  const accepted: File[] = [];
  const refused: RefusedPhoto[] = [];
  for (const file of picked) {
    // Waits for each photo in turn, which keeps the picked order. The second handler turns a
    // rejection into an entry, so one bad photo doesn't stop the rest.
    await assertPhotoCanBeUploaded(question, file).then(
      () => accepted.push(file),
      (failure) => refused.push({ id: newDraftFileId(), file, reason: errorText(failure) }),
    );
  }
  return { accepted, refused };
}
