import type { AnswerPayload } from '../../../../src/form/records/executionRecords';
import type { DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import { sameJsonContent } from '../../../../src/text/data/canonicalJson';
import type { Clock } from '../../clock';
import type { Execution } from '../../data/executions';
import { answerTo, findQuestion, readAnswer, writeAnswer } from '../../executions/filling/answers';
import { cellOf } from '../cells';
import type { Decision, ReportedAnswer } from './report';

interface TreatedAnswer extends ReportedAnswer {
  payload: AnswerPayload;
}

/**
 * Decides which of the phone's answers are stored. Drafts replace the server's answers; an upload without earlier
 * drafts only answers questions that are still empty on the server.
 */
export function treatAnswers({ record }: Execution, request: DbFirstRequest): TreatedAnswer[] {
  const cleared = request.intents.filter(({ intent }) => intent.operation === 'CLEAR');
  const given = new Map<string, unknown>([
    ...cleared.map(({ question_id }) => [question_id, {}] as const),
    ...request.original_package.answers.map((answer) => [answer.pergunta_id, answer] as const),
  ]);
  return [...given].map(([id, content]) => {
    const question = findQuestion(record, id);
    const payload = readAnswer(question, content);
    const server = cellOf(question, answerTo(record, question.id));
    const mobile = cellOf(question, payload);
    const isFree = request.draft_sync !== undefined || server.state === 'EMPTY';
    const decision = sameJsonContent(server, mobile) ? 'EQUIVALENT' : applied(isFree);
    return { question, payload, decision, server, mobile };
  });
}

const applied = (isFree: boolean): Decision => (isFree ? 'APPLIED' : 'KEEP_DATABASE');

export function applyAnswers(clock: Clock, { record }: Execution, treated: TreatedAnswer[]): void {
  for (const { question, payload, decision } of treated) {
    if (decision === 'APPLIED') writeAnswer(clock, record, question, payload);
  }
}
