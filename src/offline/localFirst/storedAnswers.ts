/** Normalises answers, so that equal answers are stored alike and have the same digest. */
import { canonicalizeAnswerOptions } from '../../form/answerChecks';
import { answerHasContent } from '../../form/answers';
import { answerValueFieldOf } from '../../form/questionTypes';
import type { AnswerPayload } from '../../form/records/executionRecords';
import type { FormQuestion } from '../../form/records/formRecords';

export function normalizeAnswerPayload(question: FormQuestion, payload: AnswerPayload): AnswerPayload {
  const answer = canonicalizeAnswerOptions(question, payload);
  if (answer.valor_texto != null) answer.valor_texto = answer.valor_texto.trim() || null;
  if (answer.opcao_ids) answer.opcao_ids = [...answer.opcao_ids].sort();
  return answer;
}

/**
 * False for an observation without a value. Also false for photos, signatures and files, which count by their media,
 * not by the payload.
 */
export function isQuestionAnswered(question: FormQuestion, payload: AnswerPayload): boolean {
  const field = answerValueFieldOf(question);
  return (
    field !== null &&
    answerHasContent(question, { pergunta_id: payload.pergunta_id, [field]: payload[field] })
  );
}
