/**
 * Validates answers before the phone stores them. Errors must show at once: after leaving the target, the worker can't
 * correct an answer that the server refuses.
 */
import { CodedError } from '../text/data/codedErrors';
import { hasTooManyDigits, parseTypedNumber } from '../text/numbers';
import { isIsoDate, isValidIsoDate } from '../text/time/dates';
import { type AnswerDraft, INCOMPLETE } from './filling/answerDraft';
import { canonicalId, findActiveOption, isActiveItem } from './formItems';
import { type AnswerValueField, answerKindOf, answerValueFieldOf, isMediaQuestion } from './questionTypes';
import type { AnswerPayload } from './records/executionRecords';
import type { FormQuestion } from './records/formRecords';
import { validateNotaValue } from './scores/ratings';

const MAX_TEXT_LENGTH = 20_000;
export const MAX_OBSERVATION_LENGTH = 5_000;
const TIME_OF_DAY = /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/;

function throwInvalidAnswer(
  message = 'Resposta incompatível com o tipo ou com as opções desta pergunta.',
): never {
  throw new CodedError('OFFLINE_PAYLOAD_UNSUPPORTED', message);
}

type PlainValueField = Exclude<AnswerValueField, 'valor_numero'>;

const VALUE_CHECKS: Readonly<Record<PlainValueField, (value: unknown, question: FormQuestion) => boolean>> = {
  valor_texto: (value) => typeof value === 'string',
  valor_booleano: (value) => typeof value === 'boolean',
  valor_data: (value) => typeof value === 'string' && isIsoDate(value),
  valor_hora: (value) => typeof value === 'string' && TIME_OF_DAY.test(value),
  opcao_id: (value, question) => findActiveOption(question, value) !== undefined,
  opcao_ids: (value, question) =>
    Array.isArray(value) && value.every((id) => findActiveOption(question, id) !== undefined),
};

/**
 * Throws unless the payload fits the question. To clear the answer, it holds null, or an empty list for a choice of
 * several options.
 */
export function assertOfflineAnswerPayload(question: FormQuestion, payload: AnswerPayload): void {
  const field = answerValueFieldOf(question);
  const content = field ?? (isMediaQuestion(question) ? 'observacao' : undefined);
  const isWellFormed =
    isActiveItem(question) &&
    payload.pergunta_id === question.id &&
    content !== undefined &&
    payload[content] !== undefined &&
    Object.keys(payload).every((key) => ['pergunta_id', 'observacao', field].includes(key));
  if (!isWellFormed) throwInvalidAnswer();
  assertObservationAllowed(question, payload.observacao);

  if (!field) return;
  const value: unknown = payload[field];
  if (value === null && field !== 'opcao_ids') return;
  if (field === 'valor_numero') {
    if (typeof value !== 'number' || !Number.isFinite(value)) throwInvalidAnswer('Informe um número válido.');
    throwIfInvalid(validateAnswerNumber(question, value));
    return;
  }
  if (!VALUE_CHECKS[field](value, question)) throwInvalidAnswer();
  if (field === 'valor_texto') throwIfInvalid(validateAnswerLength(String(value)));
}

function throwIfInvalid(errorMessage: string | null): void {
  if (errorMessage) throwInvalidAnswer(errorMessage);
}

type TypedFields = Pick<AnswerDraft, 'text' | 'number' | 'date' | 'time'>;

export const TOO_MANY_DIGITS = 'Use até 11 algarismos antes da vírgula e 4 depois dela.';

const invalidNumberMessage = (typed: string) =>
  hasTooManyDigits(typed) ? TOO_MANY_DIGITS : 'Informe um número válido antes de salvar.';

/** Returns the error to show while the user types, or null. The start of a number, such as "-", is no error yet. */
export function validateAnswerWhileTyping(
  question: FormQuestion,
  { text, number, date, time }: TypedFields,
): string | null {
  const kind = answerKindOf(question);
  if (kind === 'text') return validateAnswerLength(text.trim());
  if (kind === 'date') return date === '' || isValidIsoDate(date) ? null : 'Informe uma data válida.';
  if (kind === 'time') return time === INCOMPLETE ? 'Informe uma hora válida.' : null;
  const typed = number.trim();
  if (answerValueFieldOf(question) !== 'valor_numero' || typed === '') return null;
  // a lone minus isn't an error yet, as the sign button enters it before the first digit
  if (typed === '-' && kind === 'number') return null;
  const value = parseTypedNumber(typed);
  if (!Number.isFinite(value) && kind === 'number') return invalidNumberMessage(typed);
  return validateAnswerNumber(question, value, typed);
}

/**
 * Returns why the draft can't be saved, or null. Unlike `validateAnswerWhileTyping`, refuses the start of a number:
 * saving "-" would delete the stored number.
 */
export function validateAnswerBeforeSaving(question: FormQuestion, draft: TypedFields): string | null {
  const typed = answerValueFieldOf(question) === 'valor_numero' ? draft.number.trim() : '';
  const isNumber = typed === '' || Number.isFinite(parseTypedNumber(typed));
  return isNumber ? validateAnswerWhileTyping(question, draft) : invalidNumberMessage(typed);
}

/** Throws if `validateAnswerBeforeSaving` finds an error. Applies to every save strategy. */
export function assertAnswerCanBeSaved(question: FormQuestion, draft: AnswerDraft): void {
  throwIfInvalid(validateAnswerBeforeSaving(question, draft));
}

const validateAnswerLength = ({ length }: string) =>
  length > MAX_TEXT_LENGTH ? 'O texto é longo demais. O limite é de 20.000 caracteres.' : null;

function validateAnswerNumber(question: FormQuestion, value: number, typed?: string): string | null {
  if (answerKindOf(question) === 'rating') return validateNotaValue(question, value, typed).message;
  const { min, max } = numberLimitsOf(question);
  const isAllowed = value >= min && value <= max && (value !== 0 || question.permite_zero !== false);
  return isAllowed ? null : 'O número deve respeitar os limites desta pergunta.';
}

/** Limits are infinite if the question doesn't set them. */
export function numberLimitsOf({ permite_negativo, valor_minimo, valor_maximo }: FormQuestion) {
  const least = permite_negativo === false ? 0 : Number.NEGATIVE_INFINITY;
  return { min: Math.max(least, valor_minimo ?? least), max: valor_maximo ?? Number.POSITIVE_INFINITY };
}

export function assertObservationAllowed(question: FormQuestion, observation: unknown): void {
  if (observation == null || observation === '') return;
  const isAllowed =
    typeof observation === 'string' &&
    observation.length <= MAX_OBSERVATION_LENGTH &&
    question.permite_observacao === true;
  if (!isAllowed) throwInvalidAnswer('Observacao nao permitida ou acima de 5.000 caracteres.');
}

/**
 * Replaces option ids of the form snapshot by those of the editable form, as server and phone compare answers by the
 * latter.
 */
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

/** Returns the trimmed final observation of an execution; null if it is empty. */
export function normalizeFinalObservation(text: unknown): string | null {
  if (text == null) return null;
  const trimmed = typeof text === 'string' ? text.trim() : null;
  if (trimmed === null || trimmed.length > MAX_OBSERVATION_LENGTH) {
    throwInvalidAnswer('A observacao final deve ter ate 5.000 caracteres.');
  }
  return trimmed || null;
}
