/**
 * What an answer may hold before the phone keeps it. Nobody can be asked again once the worker has left the place,
 * so an answer that the server would refuse later is refused at once.
 */
import { CodedError } from '../text/data/codedErrors';
import { isIsoDate } from '../text/time/dates';
import { ANSWER_VALUE_FIELD, type AnswerValueField, MEDIA_QUESTION_TYPES } from './answers';
import type { AnswerPayload } from './executionRecords';
import { canonicalId, findActiveOption, isActiveItem, questionTypeOf } from './formItems';
import type { FormQuestion, QuestionTypeCode } from './formRecords';
import { type NotaConfig, validateNotaValue } from './scores/ratings';

const MAX_TEXT_LENGTH = 20_000;
export const MAX_OBSERVATION_LENGTH = 5_000;
const TIME_OF_DAY = /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/;

function refuse(message = 'Resposta incompatível com o tipo ou com as opções desta pergunta.'): never {
  throw new CodedError('OFFLINE_PAYLOAD_UNSUPPORTED', message);
}

type PlainValueField = Exclude<AnswerValueField, 'valor_numero'>;

const FITS: Readonly<Record<PlainValueField, (value: unknown, question: FormQuestion) => boolean>> = {
  valor_texto: (value) => typeof value === 'string' && value.length <= MAX_TEXT_LENGTH,
  valor_booleano: (value) => typeof value === 'boolean',
  valor_data: (value) => typeof value === 'string' && isIsoDate(value),
  valor_hora: (value) => typeof value === 'string' && TIME_OF_DAY.test(value),
  opcao_id: (value, question) => findActiveOption(question, value) !== undefined,
  opcao_ids: (value, question) =>
    Array.isArray(value) && value.every((id) => findActiveOption(question, id) !== undefined),
};

/** A value of null clears the answer; several options are cleared by an empty list instead. */
export function assertOfflineAnswerPayload(question: FormQuestion, payload: AnswerPayload): void {
  const type = questionTypeOf(question);
  const field = ANSWER_VALUE_FIELD[type];
  const content = field ?? (MEDIA_QUESTION_TYPES.includes(type) ? 'observacao' : undefined);
  const isWellFormed =
    isActiveItem(question) &&
    payload.pergunta_id === question.id &&
    content !== undefined &&
    payload[content] !== undefined &&
    Object.keys(payload).every((key) => ['pergunta_id', 'observacao', field].includes(key));
  if (!isWellFormed) refuse();
  assertObservationAllowed(question, payload.observacao);

  if (!field) return;
  const value: unknown = payload[field];
  if (value === null && field !== 'opcao_ids') return;
  if (field === 'valor_numero') assertNumberAllowed(question, value);
  else if (!FITS[field](value, question)) refuse();
}

function assertNumberAllowed(question: FormQuestion, value: unknown): void {
  if (typeof value !== 'number' || !Number.isFinite(value)) refuse('Informe um número válido.');
  if (questionTypeOf(question) === 'NOTA') {
    assertNotaAllowed(question, value);
    return;
  }
  const { permite_negativo, permite_zero, valor_minimo, valor_maximo } = question;
  const isOutsideLimits =
    (permite_negativo === false && value < 0) ||
    (permite_zero === false && value === 0) ||
    value < (valor_minimo ?? Number.NEGATIVE_INFINITY) ||
    value > (valor_maximo ?? Number.POSITIVE_INFINITY);
  if (isOutsideLimits) refuse('O número deve respeitar os limites desta pergunta.');
}

function assertNotaAllowed(question: NotaConfig, value: number, typed?: string): void {
  const { message } = validateNotaValue(question, value, typed);
  if (message) refuse(message);
}

/** Checks a number as it stands in its field. Without the question only that it is one. */
export function assertNumericAnswerText(type: QuestionTypeCode, typed: string, question?: NotaConfig): void {
  const text = typed.trim();
  // the sign comes first where it is set by a button: a lone minus is the start of a number, not yet an answer
  const isUnanswered = text === '' || (type === 'NUMERO' && text === '-');
  if (isUnanswered || ANSWER_VALUE_FIELD[type] !== 'valor_numero') return;
  const value = Number(text.replace(',', '.'));
  if (!Number.isFinite(value)) refuse('Informe um número válido antes de salvar.');
  if (type === 'NOTA' && question) assertNotaAllowed(question, value, text);
}

export function assertObservationAllowed(question: FormQuestion, observation: unknown): void {
  if (observation == null || observation === '') return;
  const isAllowed =
    typeof observation === 'string' &&
    observation.length <= MAX_OBSERVATION_LENGTH &&
    question.permite_observacao === true;
  if (!isAllowed) refuse('Observacao nao permitida ou acima de 5.000 caracteres.');
}

/** The answer under the ids that its options have in the living form, by which server and phone compare answers. */
export function canonicalizeAnswerOptions(question: FormQuestion, payload: AnswerPayload): AnswerPayload {
  assertOfflineAnswerPayload(question, payload);
  const toCanonical = (id: string) => {
    const option = findActiveOption(question, id);
    return option ? canonicalId(option) : id;
  };
  const canonical = { ...payload };
  if (payload.opcao_id) canonical.opcao_id = toCanonical(payload.opcao_id);
  if (payload.opcao_ids) canonical.opcao_ids = [...new Set(payload.opcao_ids.map(toCanonical))];
  return canonical;
}

/** The closing remark on an execution; null when there is none. */
export function normalizeFinalObservation(text: unknown): string | null {
  if (text == null) return null;
  const trimmed = typeof text === 'string' ? text.trim() : null;
  if (trimmed === null || trimmed.length > MAX_OBSERVATION_LENGTH) {
    refuse('A observacao final deve ter ate 5.000 caracteres.');
  }
  return trimmed || null;
}
