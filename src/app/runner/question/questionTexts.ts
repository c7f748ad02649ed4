/** What a question's card says of the question and of its limits. */
import { questionTypeOf } from '../../../form/formItems';
import type { FormQuestion } from '../../../form/records/formRecords';
import { notaInputRules } from '../../../form/scores/ratings';
import { formatNumberPtBr } from '../../../text/numbers';

/** Missing or 0 stand for the default. */
export function fileLimits({ maximo_arquivos, tamanho_maximo_mb }: FormQuestion) {
  return { count: maximo_arquivos || 1, megabytes: tamanho_maximo_mb || 10 };
}

export function fileQuestionCaption(question: FormQuestion, isRequired: boolean): string {
  const { count, megabytes } = fileLimits(question);
  const types = question.tipos_permitidos?.join(', ') || 'Todos permitidos';
  return `Envio ${isRequired ? 'obrigatório' : 'opcional'}. Máx. ${count} arquivo(s) até ${megabytes} MB. Tipos: ${types}.`;
}

function minimumPhotos(question: FormQuestion, isRequired: boolean): number {
  const isNeeded = question.exige_foto || (isRequired && questionTypeOf(question) === 'FOTO');
  return Math.max(isNeeded ? 1 : 0, question.minimo_fotos ?? 0);
}

export function photoQuestionCaption(question: FormQuestion, isRequired: boolean): string {
  const minimum = minimumPhotos(question, isRequired);
  const maximum = question.maximo_fotos ?? 0;
  if (minimum > 0 && maximum > 0) return `Envie de ${minimum} a ${maximum} foto(s).`;
  if (minimum > 0) return `Envie pelo menos ${minimum} foto(s).`;
  return maximum > 0 ? `Você pode enviar até ${maximum} foto(s).` : 'Adicione fotos quando necessário.';
}

/** Up to where a question is rated; empty when it isn't. */
export function scaleText(question: FormQuestion): string {
  const { pontua, nota_maxima } = question;
  const isRating = questionTypeOf(question) === 'NOTA';
  if (!nota_maxima || !(pontua || isRating)) return '';
  const { mode, max } = notaInputRules(question);
  return isRating && mode === 'ESTRELAS'
    ? `Classificação: 1 a ${max} estrelas`
    : `Nota máxima: ${formatNumberPtBr(nota_maxima)}`;
}

/** What is worth knowing before the answer. */
export function questionChips(question: FormQuestion): string[] {
  const { pontua, exige_foto } = question;
  const type = questionTypeOf(question);
  const scale = scaleText(question);
  const chips: string[] = [];
  if (pontua) chips.push('Pontua');
  if (scale) chips.push(scale);
  if (exige_foto) chips.push(`Foto obrigatória · mín. ${minimumPhotos(question, false)}`);
  if (type === 'ARQUIVO') {
    const { count, megabytes } = fileLimits(question);
    chips.push(`Anexo · máx. ${count} arquivo(s) · até ${megabytes} MB`);
  }
  return chips;
}
