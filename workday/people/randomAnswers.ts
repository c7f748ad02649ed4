/** Random answers and files, as a worker might enter them; now and then an answer is cleared. */
import { type AnswerValueField, answerKindOf, answerValueFieldOf } from '../../src/form/questionTypes';
import type { AnswerPayload, GeolocationCapture } from '../../src/form/records/executionRecords';
import type { FormQuestion } from '../../src/form/records/formRecords';
import type { MediaType } from '../../src/form/records/uploadRecords';
import type { CapturedMedia } from '../../src/offline/localFirst/runner/localMedia';
import type { SampleRandom } from '../../standins/backend/sample/random';

/**
 * Makes up form input from a shared random source. An answer carries its value in the one field
 * that suits the question, filled from the `VALUES` table, and only an optional question can come
 * out cleared: as an empty list for multiple options, as null otherwise. Files combine a type's
 * opening bytes with a random id, and positions also take the current time from the clock.
 */
export function randomAnswer(
  random: SampleRandom,
  question: FormQuestion,
  isRequired: boolean,
): AnswerPayload {
  const field = answerValueFieldOf(question) ?? 'valor_texto';
  const isEmptied = !isRequired && random.chance(0.1);
  return {
    pergunta_id: question.id,
    [field]: isEmptied ? (field === 'opcao_ids' ? [] : null) : VALUES[field](random, question),
    ...(question.permite_observacao && { observacao: random.chance(0.3) ? randomText(random) : null }),
  };
}

export const randomText = (random: SampleRandom) =>
  `${random.pick(['Tudo certo', 'Falta repor', 'Ação "urgente"', 'Chão molhado\nisolado'])} ${random.between(1, 999)}`;

/**
 * Pads to two digits, so 7 becomes "07" as dates and times need.
 */
const randomTwoDigits = (random: SampleRandom, lowest: number, highest: number) =>
  String(random.between(lowest, highest)).padStart(2, '0');

const VALUES: Record<AnswerValueField, (random: SampleRandom, question: FormQuestion) => unknown> = {
  valor_texto: randomText,
  valor_numero(random, question) {
    const { nota_maxima, valor_minimo, valor_maximo } = question;
    const isRating = answerKindOf(question) === 'rating';
    // Ratings run from 1 to their maximum, or 5 without one; other numbers fall back to 0 and 60
    // for a missing limit.
    const [lowest, highest] = isRating ? [1, nota_maxima ?? 5] : [valor_minimo ?? 0, valor_maximo ?? 60];
    // Offers both limits beside a drawn number, so a rating up to 5 often comes out as exactly 1
    // or 5.
    return random.pick([lowest, random.between(lowest, highest), highest]);
  },
  valor_booleano: (random) => random.chance(0.5),
  valor_data: (random) => `2026-03-${randomTwoDigits(random, 1, 31)}`,
  valor_hora: (random) => `${randomTwoDigits(random, 0, 23)}:${randomTwoDigits(random, 0, 59)}`,
  opcao_id: (random, { options }) => random.pick(options).id,
  // The first option is always kept, so the list is empty only if the question has no options.
  opcao_ids: (random, { options }) =>
    options.filter((_, index) => index === 0 || random.chance(0.5)).map(({ id }) => id),
};

/** Returns a different position each time, as a worker never stands at exactly the same place. */
export const randomPosition = (random: SampleRandom): GeolocationCapture => ({
  latitude: -23.5 - random.next() / 10,
  longitude: -46.6 - random.next() / 10,
  precisao_metros: random.between(3, 60),
  capturado_em: new Date().toISOString(),
  status_localizacao: 'CAPTURADA',
  codigo_erro: null,
});

/**
 * Each character of `beginning` stands for one byte, which holds only while it is written as
 * latin1; UTF-8 would turn '\xff' into two bytes.
 */
const FILES: Record<MediaType, { name: string; mime: string; beginning: string }> = {
  FOTO: { name: 'foto.jpg', mime: 'image/jpeg', beginning: '\xff\xd8\xff' },
  ASSINATURA: { name: 'assinatura.png', mime: 'image/png', beginning: '\x89PNG\r\n\x1a\n' },
  ARQUIVO: { name: 'lista.pdf', mime: 'application/pdf', beginning: '%PDF-1.7' },
};

/**
 * A limit of 0 counts as unset: 0 photos and 3 files give 3, and neither gives 1.
 */
export const mediaLimitOf = ({ maximo_fotos, maximo_arquivos }: FormQuestion) =>
  maximo_fotos || maximo_arquivos || 1;

/** Returns a unique file; one in ten is large enough to be uploaded in several chunks. */
export function randomMedia(
  random: SampleRandom,
  question: FormQuestion,
  takePhoto: (photo: Uint8Array<ArrayBuffer>) => string,
): CapturedMedia {
  // The question must be a media question, since another type has no entry in `FILES` and the next
  // line would throw.
  const mediaType = question.tipo_pergunta_codigo as MediaType;
  const { name, mime, beginning } = FILES[mediaType];
  const bytes = new Uint8Array(random.chance(0.1) ? 600_000 : random.between(500, 5000));
  // The random id makes the content differ even between files of equal length; the bytes after it
  // stay zero. This must come before `takePhoto` receives the array.
  bytes.set(Buffer.from(beginning + random.id(), 'latin1'));
  return {
    questionId: question.id,
    mediaType,
    name: mediaType === 'FOTO' ? takePhoto(bytes) : name,
    mime,
    bytes,
  };
}
