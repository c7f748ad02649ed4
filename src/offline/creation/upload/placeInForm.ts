/**
 * The server freezes an execution's form when it creates it: the office may have changed the questions since the worker
 * saw them. What has no place in the frozen form never gets one.
 */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { assertOfflineAnswerPayload } from '../../../form/answerChecks';
import { allIdsOf } from '../../../form/formItems';
import { answerValueFieldOf } from '../../../form/questionTypes';
import type { AnswerPayload, ExecutionRecord } from '../../../form/records/executionRecords';
import { parseFormSnapshot } from '../../../form/records/formRecords';

type FrozenExecution = Pick<ExecutionRecord, 'status' | 'formulario_snapshot'>;

const frozenQuestion = ({ formulario_snapshot }: FrozenExecution, { pergunta_id }: AnswerPayload) =>
  parseFormSnapshot(formulario_snapshot)
    .secoes.flatMap((section) => section.questions)
    .find((question) => allIdsOf(question).includes(pergunta_id));

/** By the same check as the server's. */
export function hasPlaceFor(execution: FrozenExecution, answer: AnswerPayload): boolean {
  if (!isOpenExecutionStatus(execution.status)) return false;
  // nobody knows what it asks: the server may still take it
  if (!execution.formulario_snapshot) return true;
  const question = frozenQuestion(execution, answer);
  if (!question) return false;
  const { observacao = null } = answer;
  try {
    assertOfflineAnswerPayload(question, { ...answer, pergunta_id: question.id, observacao });
    return true;
  } catch {
    return false;
  }
}

/** The question takes no remark any more: that is no reason to refuse the answer beside it. */
export function withoutUnwantedRemark(execution: FrozenExecution, answer: AnswerPayload): AnswerPayload {
  const question = frozenQuestion(execution, answer);
  if (!answer.observacao || !question || question.permite_observacao) return answer;
  return { ...answer, observacao: null };
}

/** The question asks for something else now: the server would take the answer, and drop what it says. */
export function wouldLoseValue(execution: FrozenExecution, answer: AnswerPayload): boolean {
  const question = frozenQuestion(execution, answer);
  if (!question) return false;
  const { pergunta_id: _id, observacao: _text, ...values } = answer;
  return Object.entries(values).some(
    ([field, value]) => field !== answerValueFieldOf(question) && value != null && String(value) !== '',
  );
}
