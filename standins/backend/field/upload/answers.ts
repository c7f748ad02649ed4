/*
 * Merges the answers of a phone's upload into an execution in two steps. decideAnswers parses each
 * answer, compares it with the stored one and attaches a decision, but saves nothing itself.
 * applyAnswers then takes that list and saves what was marked APPLIED, so the caller can finish
 * its other checks in between and use the same list for its report.
 */
import type { AnswerPayload } from '../../../../src/form/records/executionRecords';
import type { DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import { sameJsonContent } from '../../../../src/text/data/canonicalJson';
import type { Clock } from '../../clock';
import type { Execution } from '../../data/executions';
import { findAnswer, findQuestion, parseAnswer, saveAnswer } from '../../executions/filling/answers';
import { toAnswerCell } from '../cells';
import type { Decision, ReportedAnswer } from './report';

interface DecidedAnswer extends ReportedAnswer {
  payload: AnswerPayload;
}

/**
 * Decides which of the phone's answers are stored. Drafts replace the server's answers; an upload without earlier
 * drafts only answers questions that are still empty on the server.
 */
export function decideAnswers({ record }: Execution, request: DbFirstRequest): DecidedAnswer[] {
  const cleared = request.intents.filter(({ intent }) => intent.operation === 'CLEAR');
  // A cleared question enters as an empty answer. Later entries of a Map replace earlier ones, so
  // a question that was both cleared and answered counts as answered.
  const given = new Map<string, unknown>([
    ...cleared.map(({ question_id }) => [question_id, {}] as const),
    ...request.original_package.answers.map((answer) => [answer.pergunta_id, answer] as const),
  ]);
  return [...given].map(([id, content]) => {
    const question = findQuestion(record, id);
    const payload = parseAnswer(question, content);
    const server = toAnswerCell(question, findAnswer(record, question.id));
    const mobile = toAnswerCell(question, payload);
    // If the server has "A" and the phone "B", a draft gives APPLIED and an upload without
    // draft_sync gives KEEP_DATABASE. Equal content is EQUIVALENT in both cases and isn't saved
    // again.
    const isFree = request.draft_sync !== undefined || server.state === 'EMPTY';
    const decision = sameJsonContent(server, mobile) ? 'EQUIVALENT' : applied(isFree);
    return { question, payload, decision, server, mobile };
  });
}

const applied = (isFree: boolean): Decision => (isFree ? 'APPLIED' : 'KEEP_DATABASE');

export function applyAnswers(clock: Clock, { record }: Execution, treated: DecidedAnswer[]): void {
  for (const { question, payload, decision } of treated) {
    if (decision === 'APPLIED') saveAnswer(clock, record, question, payload);
  }
}
