/** An intent is what the worker did to an answer: set it, clear it or leave it unchanged. */
import { answerHasContent } from '../../../form/answers';
import { answerValueFieldOf } from '../../../form/questionTypes';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { AnswerCell, AnswerIntent } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isQuestionAnswered, normalizeAnswerPayload } from '../storedAnswers';
import { requireRecord } from '../vaultEntries';
import { answerPayloadToCell, observationPart, validateReconciliationCell } from './cells';
import { canonicalReconciliationNumber } from './numbers';

/**
 * A null payload and an answer without content both become CLEAR. A comment alone counts as
 * content, so it gives a SET that carries only `observacao`.
 */
export function answerPayloadToIntent(question: FormQuestion, payload: AnswerPayload | null): AnswerIntent {
  const answer = payload && normalizeAnswerPayload(question, payload);
  if (!answer || !answerHasContent(question, answer)) return { operation: 'CLEAR' };
  const field = answerValueFieldOf(question);
  const value = field && answer[field];
  return {
    operation: 'SET',
    payload: {
      ...(field &&
        isQuestionAnswered(question, answer) && {
          [field]: field === 'valor_numero' ? canonicalReconciliationNumber(value) : value,
        }),
      ...observationPart(answer),
    },
  };
}

/** Applies the worker's change to the previous answer, which stays unchanged without an intent. */
export function applyIntentToCell(question: FormQuestion, base: unknown, intent?: AnswerIntent): AnswerCell {
  // The base is checked before the operation is looked at, so an invalid one throws even when the
  // intent would replace or clear it.
  const before = validateReconciliationCell(question, base);
  switch (intent?.operation) {
    case undefined:
    case 'UNCHANGED':
      return before;
    case 'CLEAR':
      return { state: 'EMPTY' };
    case 'SET':
      // The new content replaces the whole cell and isn't merged with `before`: a SET with only a
      // comment drops the earlier value.
      return buildAnswerCell(question, requireRecord(intent.payload));
    default:
      return throwCoded('RECONCILIATION_INTENT_INVALID');
  }
}

/**
 * Accepts only the question's own value field and `observacao`, and at least one of them. The cell
 * is then built by `answerPayloadToCell`, so a change ends in the same format as a stored answer.
 */
function buildAnswerCell(question: FormQuestion, content: Record<string, unknown>): AnswerCell {
  const field = answerValueFieldOf(question);
  const names = Object.keys(content);
  const isKnown = names.length > 0 && names.every((name) => name === field || name === 'observacao');
  if (!isKnown) throwCoded('RECONCILIATION_INTENT_INVALID');
  // This blank precedes `content` in the spread, so a given value overrides it, and a comment
  // alone still comes with an explicit empty value.
  const nothing = field === 'opcao_ids' ? [] : null;
  const answer = normalizeAnswerPayload(question, {
    pergunta_id: question.id,
    ...(field && { [field]: nothing }),
    ...content,
  });
  // Blank content such as the text ' ' is refused, not taken as a deletion: that has to arrive as
  // CLEAR.
  if (!answerHasContent(question, answer)) throwCoded('RECONCILIATION_INTENT_INVALID');
  return answerPayloadToCell(question, answer);
}
