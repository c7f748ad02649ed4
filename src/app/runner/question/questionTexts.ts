/** Texts on a question's card about the question and its limits. */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { answerKindOf } from '../../../form/questionTypes';
import type { FormQuestion } from '../../../form/records/formRecords';
import { notaInputRules } from '../../../form/scores/ratings';
import { formatNumberPtBr } from '../../../text/numbers';

/** Limits of a file question; missing ones and 0 are replaced by defaults. */
export function getFileLimits({ maximo_arquivos, tamanho_maximo_mb }: FormQuestion) {
  return { count: maximo_arquivos || 1, megabytes: tamanho_maximo_mb || 10 };
}

export function fileQuestionCaption(question: FormQuestion, isRequired: boolean): string {
  const { count, megabytes } = getFileLimits(question);
  const types = question.tipos_permitidos?.join(', ') || 'Todos permitidos';
  return `Envio ${isRequired ? 'obrigatório' : 'opcional'}. Máx. ${count} arquivo(s) até ${megabytes} MB. Tipos: ${types}.`;
}

/** Says how many photos or files aren't saved yet, or were selected in the form preview. */
export function unsavedFilesText(
  question: FormQuestion,
  { kind, count, isTrial }: { kind: DraftFile['kind']; count: number; isTrial: boolean },
): string {
  if (kind === 'FOTO') {
    return isTrial
      ? `${count} foto(s) selecionada(s) nesta pré-visualização.`
      : `${count} foto(s) aguardando salvamento nesta pergunta.`;
  }
  if (!isTrial) return `${count} arquivo(s) aguardando salvamento nesta pergunta.`;
  const limits = getFileLimits(question);
  return `${count} arquivo(s) selecionado(s) nesta pré-visualização (máx. ${limits.count} arquivo(s) de até ${limits.megabytes} MB).`;
}

function getMinimumPhotoCount(question: FormQuestion, isRequired: boolean): number {
  const isNeeded = question.exige_foto || (isRequired && question.tipo_pergunta_codigo === 'FOTO');
  return Math.max(isNeeded ? 1 : 0, question.minimo_fotos);
}

export function photoQuestionCaption(question: FormQuestion, isRequired: boolean): string {
  const minimum = getMinimumPhotoCount(question, isRequired);
  const maximum = question.maximo_fotos;
  if (minimum > 0 && maximum > 0) return `Envie de ${minimum} a ${maximum} foto(s).`;
  if (minimum > 0) return `Envie pelo menos ${minimum} foto(s).`;
  return maximum > 0 ? `Você pode enviar até ${maximum} foto(s).` : 'Adicione fotos quando necessário.';
}

/** Names the highest rating or score of a question; empty if it has none. */
export function maximumScoreText(question: FormQuestion): string {
  const { pontua, nota_maxima } = question;
  const isRating = answerKindOf(question) === 'rating';
  if (!nota_maxima || !(pontua || isRating)) return '';
  const { mode, max } = notaInputRules(question);
  return isRating && mode === 'ESTRELAS'
    ? `Classificação: 1 a ${max} estrelas`
    : `Nota máxima: ${formatNumberPtBr(nota_maxima)}`;
}

/**
 * Labels above a question, such as its score or limits. The form preview adds the weight, and shows file limits
 * elsewhere.
 */
export function buildQuestionChipLabels(question: FormQuestion, isTrial = false): string[] {
  const { pontua, peso, exige_foto } = question;
  const type = question.tipo_pergunta_codigo;
  const scale = maximumScoreText(question);
  const chips: string[] = [];
  if (pontua) chips.push('Pontua');
  if (pontua && isTrial && peso > 0) chips.push(`Peso: ${formatNumberPtBr(peso)}`);
  if (scale) chips.push(scale);
  if (exige_foto) chips.push(`Foto obrigatória · mín. ${getMinimumPhotoCount(question, false)}`);
  if (type === 'ARQUIVO' && !isTrial) {
    const { count, megabytes } = getFileLimits(question);
    chips.push(`Anexo · máx. ${count} arquivo(s) · até ${megabytes} MB`);
  }
  return chips;
}
