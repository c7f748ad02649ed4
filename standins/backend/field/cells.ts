/** Converts stored answers to the format in which server and phone compare them. */
import { answerHasContent } from '../../../src/form/answers';
import { type AnswerValueField, answerValueFieldOf } from '../../../src/form/questionTypes';
import type { AnswerPayload, ExecutionRecord } from '../../../src/form/records/executionRecords';
import type { FormQuestion } from '../../../src/form/records/formRecords';
import type { AnswerCell } from '../../../src/form/records/uploadRecords';
import { findAnswer, listQuestions } from '../executions/filling/answers';
import { digestOf } from './digest';

/**
 * A missing answer and one without content both become EMPTY, so they give the same digest. An
 * observation alone is enough for VALUE, but only if the question permits one.
 */
export function toAnswerCell(question: FormQuestion, answer: AnswerPayload | undefined): AnswerCell {
  const field = answerValueFieldOf(question);
  const value = field && answer?.[field];
  // Tested with the value alone, so that an observation can't make an empty value count.
  const hasValue = field && answerHasContent(question, { pergunta_id: question.id, [field]: value });
  const payload = {
    ...(hasValue && { [field]: toComparableValue(field, value) }),
    ...(question.permite_observacao && answer?.observacao && { observacao: answer.observacao }),
  };
  return Object.keys(payload).length > 0 ? { state: 'VALUE', payload } : { state: 'EMPTY' };
}

function toComparableValue(field: AnswerValueField, value: unknown): unknown {
  // adding 0 turns -0 into 0
  if (typeof value === 'number') return (value + 0).toFixed(4);
  // The order of choices and duplicates don't matter: b, a, b becomes a, b. The copy also keeps
  // `sort` from reordering the stored answer.
  if (Array.isArray(value)) return [...new Set(value)].sort();
  // Adds the seconds: "08:30" and "08:30:00" are the same time.
  if (field === 'valor_hora' && typeof value === 'string') return value.length === 5 ? `${value}:00` : value;
  return typeof value === 'string' ? value.trim() : value;
}

/** Digest of all answers of an execution. */
export function computeAnswersRevision(record: ExecutionRecord): string {
  // Follows the order of the form, not the order in which the answers were given, and leaves out
  // empty ones.
  const cells = listQuestions(record.formulario_snapshot).flatMap((question) => {
    const cell = toAnswerCell(question, findAnswer(record, question.id));
    return cell.state === 'EMPTY' ? [] : [{ question_id: question.id, cell }];
  });
  return digestOf(cells);
}
