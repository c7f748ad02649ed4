/**
 * A cell is an answer in the canonical format in which server and phone compare answers: equal answers have equal
 * cells, and so equal digests.
 */
import { MAX_OBSERVATION_LENGTH } from '../../../form/answerChecks';
import { type AnswerValueField, answerValueFieldOf } from '../../../form/questionTypes';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { AnswerCell } from '../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isTextMatching } from '../../../text/data/records';
import { isQuestionAnswered, normalizeAnswerPayload } from '../storedAnswers';
import { requireRecord } from '../vaultEntries';
import { canonicalNumberText, canonicalReconciliationNumber } from './numbers';

/**
 * Hours run from 00 to 23, so 24:00:00 is refused. The seconds are compulsory.
 */
const TIME_WITH_SECONDS = /^([01]\d|2[0-3]):[0-5]\d:[0-5]\d$/;

const throwInvalidAnswerCell = (): never => throwCoded('RECONCILIATION_CELL_INVALID');

/** Leaves out an empty observation. */
export function observationPart({ observacao }: { observacao?: unknown }): { observacao?: string } {
  // The result is meant for spreading: an empty object adds no key, so an empty observation and a
  // missing one give the same cell.
  return typeof observacao === 'string' && observacao !== '' ? { observacao } : {};
}

/**
 * The payload is normalised before anything is read from it, so that differences in how an answer
 * was stored don't reach the cell. An answer that has neither a value nor an observation becomes
 * EMPTY, just like a null payload.
 */
export function answerPayloadToCell(question: FormQuestion, payload: AnswerPayload | null): AnswerCell {
  if (!payload) return { state: 'EMPTY' };
  const answer = normalizeAnswerPayload(question, payload);
  const field = answerValueFieldOf(question);
  // Spreading false or undefined adds nothing. An unanswered question with a comment therefore
  // gets a cell with `observacao` alone, without a null value beside it.
  const content = {
    ...(field &&
      isQuestionAnswered(question, answer) && { [field]: toCanonicalAnswerValue(field, answer[field]) }),
    ...observationPart(answer),
  };
  return Object.keys(content).length > 0 ? { state: 'VALUE', payload: content } : { state: 'EMPTY' };
}

/**
 * Only numbers and times differ from their stored form: 12.5 becomes '12.5000' and '08:30' becomes
 * '08:30:00'. A time that already has seconds is longer than five characters and stays as it is.
 */
function toCanonicalAnswerValue(field: AnswerValueField, value: unknown): unknown {
  if (field === 'valor_numero') return canonicalNumberText(value);
  return field === 'valor_hora' && isTextMatching(value, /^.{5}$/) ? `${value}:00` : value;
}

/** Returns null for a cell without an answer. */
export function cellToAnswerPayload(question: FormQuestion, cell: unknown): AnswerPayload | null {
  const checked = validateReconciliationCell(question, cell);
  if (checked.state === 'EMPTY') return null;
  const { observacao = null, ...values } = checked.payload;
  const field = answerValueFieldOf(question);
  // Where the question allows an observation, its key is present even when it is null. Elsewhere
  // the key is left out.
  return normalizeAnswerPayload(question, {
    pergunta_id: question.id,
    ...(field && { [field]: fromCanonicalAnswerValue(field, values[field]) }),
    ...(question.permite_observacao && { observacao }),
  });
}

/**
 * The value is undefined when the cell holds only an observation. The answer then needs its
 * explicit blank, which is an empty list for multiple options and null for the other fields.
 */
function fromCanonicalAnswerValue(field: AnswerValueField, value: unknown): unknown {
  if (value === undefined) return field === 'opcao_ids' ? [] : null;
  if (field === 'valor_numero') return canonicalReconciliationNumber(value);
  // Only zero seconds are dropped: '08:30:00' becomes '08:30', but '08:30:15' keeps its seconds.
  // The group holds the minutes, so '08:00:00' becomes '08:00'.
  return field === 'valor_hora' ? String(value).replace(/(:\d\d):00$/, '$1') : value;
}

/** Throws unless the cell is already canonical. Only its number is converted if necessary. */
export function validateReconciliationCell(question: FormQuestion, cell: unknown): AnswerCell {
  // Collecting the other members in `rest` makes the check strict: an EMPTY cell with even an
  // empty payload is refused, and a VALUE cell may have nothing but its payload.
  const { state, ...rest } = requireRecord(cell);
  const others = Object.keys(rest);
  if (state === 'EMPTY') return others.length === 0 ? { state } : throwInvalidAnswerCell();
  if (state !== 'VALUE' || others.join() !== 'payload') throwInvalidAnswerCell();

  const { observacao, ...values } = requireRecord(rest.payload);
  // An undefined observation is fine, but null or an empty text is not, because a canonical cell
  // leaves the member out.
  if (observacao !== undefined && !isAllowedObservation(question, observacao)) throwInvalidAnswerCell();
  const hasValue = Object.keys(values).length > 0;
  if (!hasValue && observacao === undefined) throwInvalidAnswerCell();
  // The payload is rebuilt rather than returned as given, so that a number arrives here as
  // canonical text.
  return {
    state: 'VALUE',
    payload: {
      ...(hasValue && validateCanonicalAnswerValue(question, values)),
      ...observationPart({ observacao }),
    },
  };
}

const isAllowedObservation = ({ permite_observacao }: FormQuestion, text: unknown) =>
  permite_observacao === true &&
  typeof text === 'string' &&
  text.length > 0 &&
  text.length <= MAX_OBSERVATION_LENGTH;

/**
 * Exactly one value is accepted, under the field of the question's type. Null is refused because a
 * canonical cell expresses a missing value by leaving it out.
 */
function validateCanonicalAnswerValue(question: FormQuestion, values: Record<string, unknown>) {
  const field = answerValueFieldOf(question);
  if (!field || Object.keys(values).join() !== field || values[field] === null)
    return throwInvalidAnswerCell();
  const given = values[field];
  if (field === 'valor_hora' && !isTextMatching(given, TIME_WITH_SECONDS)) throwInvalidAnswerCell();
  if (field === 'opcao_ids' && !Array.isArray(given)) throwInvalidAnswerCell();

  // a cell must respect the same limits as an answer that the worker enters
  const entered = field === 'valor_numero' ? canonicalReconciliationNumber(given) : given;
  // The value takes the same path as a stored answer and is then compared with what was given. If
  // normalising changes it, as with the text ' a', it wasn't canonical and is refused.
  const answer = normalizeAnswerPayload(question, { pergunta_id: question.id, [field]: entered });
  if (!isQuestionAnswered(question, answer)) throwInvalidAnswerCell();
  const canonical = toCanonicalAnswerValue(field, answer[field]);
  // A given number skips the comparison because its canonical form is text: 7.5 is accepted and
  // returned as '7.5000'. The text '7.5' is compared, differs from '7.5000' and is refused with
  // the numeric code.
  if (typeof given !== 'number' && !sameJsonContent(canonical, given)) {
    throwCoded(
      field === 'valor_numero' ? 'RECONCILIATION_NUMERIC_PRECISION_INVALID' : 'RECONCILIATION_CELL_INVALID',
    );
  }
  return { [field]: canonical };
}
