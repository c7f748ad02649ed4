/** What somebody might enter: something else each time, and now and then nothing at all. */
import type { SampleRandom } from '../../../standins/backend/sample/random';
import { ANSWER_VALUE_FIELD, MEDIA_QUESTION_TYPES } from '../../form/answers';
import type { AnswerPayload } from '../../form/executionRecords';
import { questionTypeOf } from '../../form/formItems';
import type { FormQuestion } from '../../form/formRecords';
import type { MediaType } from '../../form/uploadRecords';
import type { CapturedMedia } from '../localFirst/runner/mediaCustody';

export const asksForMedia = (question: FormQuestion) =>
  MEDIA_QUESTION_TYPES.includes(questionTypeOf(question));

/**
 * The type of the question picks the field for the value, with valor_texto where the table has
 * none. A needed question is never emptied and doesn't even roll the dice for it; of the others
 * about one in ten is, which means [] for opcao_ids and null for any other field.
 */
export function anyAnswer(dice: SampleRandom, question: FormQuestion, isNeeded: boolean): AnswerPayload {
  const field = ANSWER_VALUE_FIELD[questionTypeOf(question)] ?? 'valor_texto';
  const isEmptied = !isNeeded && dice.chance(0.1);
  return {
    pergunta_id: question.id,
    [field]: isEmptied ? (field === 'opcao_ids' ? [] : null) : anyValue(dice, question),
    ...(question.permite_observacao && dice.chance(0.3) && { observacao: anyText(dice) }),
  };
}

export const anyText = (dice: SampleRandom) =>
  `${dice.pick(['Tudo certo', 'Falta repor', 'Ação "urgente"', 'Chão molhado\nisolado'])} ${dice.between(1, 999)}`;

function anyValue(dice: SampleRandom, question: FormQuestion): unknown {
  // Pads to two digits, so 7 becomes 07 and dates and times keep their width.
  const digits = (lowest: number, highest: number) => String(dice.between(lowest, highest)).padStart(2, '0');
  switch (questionTypeOf(question)) {
    case 'NUMERO':
      return dice.between(1, 60);
    case 'NOTA':
      return dice.between(1, question.nota_maxima ?? 5);
    case 'SIM_NAO':
      return dice.chance(0.5);
    case 'DATA':
      return `2026-03-${digits(1, 31)}`;
    case 'HORA':
      return `${digits(0, 23)}:${digits(0, 59)}`;
    case 'LISTA_SUSPENSA':
    case 'ESCOLHA_UNICA':
      return dice.pick(question.options).id;
    case 'MULTIPLA_ESCOLHA':
      // The first option is kept without a roll, so a question with options never gets an empty
      // list here.
      return question.options.filter((_, index) => index === 0 || dice.chance(0.5)).map(({ id }) => id);
    default:
      return anyText(dice);
  }
}

const FILES: Record<MediaType, { name: string; mime: string; beginning: string }> = {
  FOTO: { name: 'foto.jpg', mime: 'image/jpeg', beginning: '\xff\xd8\xff' },
  ASSINATURA: { name: 'assinatura.png', mime: 'image/png', beginning: '\x89PNG\r\n\x1a\n' },
  ARQUIVO: { name: 'lista.pdf', mime: 'application/pdf', beginning: '%PDF-1.7' },
};

/**
 * Zero counts as not set, like null: 0 photos and 3 files give 3, and with neither set the limit
 * is 1.
 */
export const mediaLimitOf = ({ maximo_fotos, maximo_arquivos }: FormQuestion) =>
  maximo_fotos || maximo_arquivos || 1;

/** No two are alike, and one in ten goes up in more than one chunk. */
export function anyMedia(
  dice: SampleRandom,
  question: FormQuestion,
  takePhoto: (photo: Uint8Array<ArrayBuffer>) => string,
): CapturedMedia {
  // Only the three types in FILES work here; for another the lookup gives undefined and
  // destructuring it throws.
  const mediaType = questionTypeOf(question) as MediaType;
  const { name, mime, beginning } = FILES[mediaType];
  const bytes = new Uint8Array(dice.chance(0.1) ? 600_000 : dice.between(500, 5000));
  // latin1 makes one byte of each character, so \xff stays a single byte where UTF-8 would write
  // two and spoil the file's signature. The id behind it makes the contents differ; the rest stays
  // zero.
  bytes.set(Buffer.from(beginning + dice.id(), 'latin1'));
  return {
    questionId: question.id,
    mediaType,
    name: mediaType === 'FOTO' ? takePhoto(bytes) : name,
    mime,
    bytes,
  };
}
