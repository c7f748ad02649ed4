import { normaliseError } from '../../../../client/errors';
import type { AnswerPayload, ExecutionAnswer } from '../../../../form/records/executionRecords';
import { isExecutionNotFoundError } from '../../../../offline/refusals';
import type { RunnerDeps } from '../../opened/runnerDeps';

/** Reads and changes the server's answers. Each question has one, and the last one sent counts. */
export class ServerAnswers {
  private reading?: Promise<ExecutionAnswer[]>;

  constructor(private readonly deps: RunnerDeps) {}

  /** Simultaneous calls share one request, for example when all answers of a page are saved. */
  async findAnswer(questionId: string): Promise<ExecutionAnswer | undefined> {
    const { server, executionId } = this.deps;
    this.reading ??= server.answers(executionId).finally(this.invalidateAnswers);
    return (await this.reading).find(({ pergunta_id }) => pergunta_id === questionId);
  }

  /** If another device has just answered the question, changes that answer. */
  async addAnswer(payload: AnswerPayload): Promise<ExecutionAnswer> {
    const { server, executionId } = this.deps;
    try {
      return await this.invalidateAnswersAfter(server.addAnswer(executionId, payload));
    } catch (failure) {
      const isTaken = normaliseError(failure).code === 'ANSWER_EXISTS';
      const other = isTaken ? await this.findAnswer(payload.pergunta_id) : undefined;
      if (!other) throw failure;
      return this.invalidateAnswersAfter(server.changeAnswer(executionId, other.id, payload));
    }
  }

  async changeAnswer(answerId: string, payload: AnswerPayload): Promise<ExecutionAnswer> {
    const { server, executionId } = this.deps;
    try {
      return await this.invalidateAnswersAfter(server.changeAnswer(executionId, answerId, payload));
    } catch (failure) {
      const isLostThere = normaliseError(failure).status === 404 && !isExecutionNotFoundError(failure);
      if (!isLostThere) throw failure;
      return this.addAnswer(payload);
    }
  }

  /** After an answer was sent, `findAnswer` needs a new request, as the response to a running one may lack it. */
  private invalidateAnswersAfter(request: Promise<ExecutionAnswer>): Promise<ExecutionAnswer> {
    return request.finally(this.invalidateAnswers);
  }

  private readonly invalidateAnswers = () => {
    this.reading = undefined;
  };
}
