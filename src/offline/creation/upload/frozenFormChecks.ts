/**
 * Checks answers against the questions that the server froze when it created the execution. Frozen questions never
 * change, and may differ from those that the worker saw.
 */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { assertOfflineAnswerPayload } from '../../../form/answerChecks';
import { allIdsOf } from '../../../form/formItems';
import { answerValueFieldOf } from '../../../form/questionTypes';
import type { AnswerPayload, ExecutionRecord } from '../../../form/records/executionRecords';
import { parseFormSnapshot } from '../../../form/records/formRecords';

type FrozenExecution = Pick<ExecutionRecord, 'status' | 'formulario_snapshot'>;

const findFrozenQuestion = ({ formulario_snapshot }: FrozenExecution, { pergunta_id }: AnswerPayload) =>
  parseFormSnapshot(formulario_snapshot)
    .secoes.flatMap((section) => section.questions)
    .find((question) => allIdsOf(question).includes(pergunta_id));

/** Whether the server would accept the answer, by the same checks. */
export function canExecutionTakeAnswer(execution: FrozenExecution, answer: AnswerPayload): boolean {
  if (!isOpenExecutionStatus(execution.status)) return false;
  // without frozen questions, only the server can decide
  if (!execution.formulario_snapshot) return true;
  const question = findFrozenQuestion(execution, answer);
  if (!question) return false;
  const { observacao = null } = answer;
  try {
    assertOfflineAnswerPayload(question, { ...answer, pergunta_id: question.id, observacao });
    return true;
  } catch {
    return false;
  }
}

/** Removes the remark if the question no longer allows one, as the server would refuse the whole answer. */
export function withoutDisallowedRemark(execution: FrozenExecution, answer: AnswerPayload): AnswerPayload {
  const question = findFrozenQuestion(execution, answer);
  if (!answer.observacao || !question || question.permite_observacao) return answer;
  return { ...answer, observacao: null };
}

/** Whether the question's type has changed, so that the server would accept the answer but drop its value. */
export function wouldServerDropAnswerValue(execution: FrozenExecution, answer: AnswerPayload): boolean {
  const question = findFrozenQuestion(execution, answer);
  if (!question) return false;
  const { pergunta_id: _id, observacao: _text, ...values } = answer;
  return Object.entries(values).some(
    ([field, value]) => field !== answerValueFieldOf(question) && value != null && String(value) !== '',
  );
}
