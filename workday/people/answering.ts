/** Random answers and files, as a worker might enter them; now and then an answer is cleared. */
import { type AnswerValueField, answerKindOf, answerValueFieldOf } from '../../src/form/questionTypes';
import type { AnswerPayload } from '../../src/form/records/executionRecords';
import type { FormQuestion } from '../../src/form/records/formRecords';
import type { MediaType } from '../../src/form/records/uploadRecords';
import type { CapturedMedia } from '../../src/offline/localFirst/runner/localMedia';
import type { SampleRandom } from '../../standins/backend/sample/random';

export function anyAnswer(dice: SampleRandom, question: FormQuestion, isNeeded: boolean): AnswerPayload {
  // Questions without a value field of their own fall back to a text answer.
  const field = answerValueFieldOf(question) ?? 'valor_texto';
  // A needed question short-circuits before the draw, so it is never emptied. The others are
  // emptied at a chance of 0.1.
  const isEmptied = !isNeeded && dice.chance(0.1);
  // The computed key puts the value under the one field that fits the question. A cleared multiple
  // choice becomes an empty list, while the other fields become null.
  return {
    pergunta_id: question.id,
    [field]: isEmptied ? (field === 'opcao_ids' ? [] : null) : VALUES[field](dice, question),
    ...(question.permite_observacao && dice.chance(0.3) && { observacao: anyText(dice) }),
  };
}

export const anyText = (dice: SampleRandom) =>
  `${dice.pick(['Tudo certo', 'Falta repor', 'Ação "urgente"', 'Chão molhado\nisolado'])} ${dice.between(1, 999)}`;

const digits = (dice: SampleRandom, lowest: number, highest: number) =>
  String(dice.between(lowest, highest)).padStart(2, '0');

/**
 * This table reads anyText while the module loads, so that constant has to stay above it.
 */
const VALUES: Record<AnswerValueField, (dice: SampleRandom, question: FormQuestion) => unknown> = {
  valor_texto: anyText,
  // Ratings start at 1 and take nota_maxima as the upper bound, or 5 when it is null or undefined.
  valor_numero: (dice, question) =>
    dice.between(1, answerKindOf(question) === 'rating' ? (question.nota_maxima ?? 5) : 60),
  valor_booleano: (dice) => dice.chance(0.5),
  // March has 31 days, so each day from 1 to 31 gives a real date; a shorter month would need a
  // lower bound. Day 7 is padded to 2026-03-07.
  valor_data: (dice) => `2026-03-${digits(dice, 1, 31)}`,
  valor_hora: (dice) => `${digits(dice, 0, 23)}:${digits(dice, 0, 59)}`,
  opcao_id: (dice, { options }) => dice.pick(options).id,
  // The first option is kept without a draw, so the list is empty only if the question has no
  // options.
  opcao_ids: (dice, { options }) =>
    options.filter((_, index) => index === 0 || dice.chance(0.5)).map(({ id }) => id),
};

const FILES: Record<MediaType, { name: string; mime: string; beginning: string }> = {
  FOTO: { name: 'foto.jpg', mime: 'image/jpeg', beginning: '\xff\xd8\xff' },
  ASSINATURA: { name: 'assinatura.png', mime: 'image/png', beginning: '\x89PNG\r\n\x1a\n' },
  ARQUIVO: { name: 'lista.pdf', mime: 'application/pdf', beginning: '%PDF-1.7' },
};

/**
 * Zero counts as unset, like null: 0 photos and 4 files give 4, and 0 with 0 gives 1.
 */
export const mediaLimitOf = ({ maximo_fotos, maximo_arquivos }: FormQuestion) =>
  maximo_fotos || maximo_arquivos || 1;

/** Returns a unique file; one in ten is large enough to be uploaded in several chunks. */
export function anyMedia(
  dice: SampleRandom,
  question: FormQuestion,
  takePhoto: (photo: Uint8Array<ArrayBuffer>) => string,
): CapturedMedia {
  // The cast is unchecked: a question type without an entry in FILES makes the destructuring below
  // throw.
  const mediaType = question.tipo_pergunta_codigo as MediaType;
  const { name, mime, beginning } = FILES[mediaType];
  const bytes = new Uint8Array(dice.chance(0.1) ? 600_000 : dice.between(500, 5000));
  // Latin-1 writes one byte per character, so \xff stays a single byte, where UTF-8 would make it
  // two. The id makes files differ, and the bytes after it stay zero. This must happen before
  // takePhoto receives the array.
  bytes.set(Buffer.from(beginning + dice.id(), 'latin1'));
  return {
    questionId: question.id,
    mediaType,
    name: mediaType === 'FOTO' ? takePhoto(bytes) : name,
    mime,
    bytes,
  };
}
