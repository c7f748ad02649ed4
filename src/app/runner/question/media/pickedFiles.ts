/** Which of the files that somebody picked a question can take, and why not the others. */
import { hasAllowedFileExtension } from '../../../../form/fileChecks';
import type { FormQuestion } from '../../../../form/formRecords';
import { fileLimits } from '../questionTexts';

type PickedFile = Pick<File, 'name' | 'size'>;

export function acceptPickedFiles<Picked extends PickedFile>(
  question: FormQuestion,
  picked: readonly Picked[],
  heldCount: number,
): { accepted: Picked[]; message: string } {
  const { count, megabytes } = fileLimits(question);
  const accepted: Picked[] = [];
  const messages: string[] = [];
  for (const file of picked) {
    if (heldCount + accepted.length >= count) {
      messages.push(`Limite de ${count} arquivo(s) atingido.`);
      break;
    }
    const refusal = refusalOf(file, question, megabytes);
    if (refusal) messages.push(`"${file.name}": ${refusal}`);
    else accepted.push(file);
  }
  return { accepted, message: messages.join(' ') };
}

function refusalOf({ name, size }: PickedFile, question: FormQuestion, megabytes: number): string | null {
  if (!hasAllowedFileExtension(name, question.tipos_permitidos)) {
    const extension = /\.[^.]*$/.exec(name)?.[0].toLowerCase() ?? 'sem extensão';
    return `extensão não permitida (${extension}).`;
  }
  return size > megabytes * 1024 * 1024 ? `tamanho excede o limite de ${megabytes} MB.` : null;
}
