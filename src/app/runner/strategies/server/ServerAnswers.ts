import { normaliseError } from '../../../../client/errors';
import type { AnswerPayload, ExecutionAnswer } from '../../../../form/records/executionRecords';
import { isExecutionGone } from '../../../../offline/refusals';
import type { RunnerDeps } from '../../opened/runnerDeps';

/** The answers that the server has: there is one to each question, and the last one counts. */
export class ServerAnswers {
  private reading?: Promise<ExecutionAnswer[]>;

  constructor(private readonly deps: RunnerDeps) {}

  /** Whoever asks while they are being read shares that, as all answers of a page do on a slow line. */
  async find(questionId: string): Promise<ExecutionAnswer | undefined> {
    const { server, executionId } = this.deps;
    this.reading ??= server.answers(executionId).finally(this.endReading);
    return (await this.reading).find(({ pergunta_id }) => pergunta_id === questionId);
  }

  /** Another device may answer the question in the same moment. */
  async add(payload: AnswerPayload): Promise<ExecutionAnswer> {
    const { server, executionId } = this.deps;
    try {
      return await this.heard(server.addAnswer(executionId, payload));
    } catch (failure) {
      const isTaken = normaliseError(failure).code === 'ANSWER_EXISTS';
      const other = isTaken ? await this.find(payload.pergunta_id) : undefined;
      if (!other) throw failure;
      return this.heard(server.changeAnswer(executionId, other.id, payload));
    }
  }

  async change(answerId: string, payload: AnswerPayload): Promise<ExecutionAnswer> {
    const { server, executionId } = this.deps;
    try {
      return await this.heard(server.changeAnswer(executionId, answerId, payload));
    } catch (failure) {
      const isLostThere = normaliseError(failure).status === 404 && !isExecutionGone(failure);
      if (!isLostThere) throw failure;
      return this.add(payload);
    }
  }

  /** What is being read meanwhile may lack the answer that was sent: from now on, nobody joins that. */
  private heard(request: Promise<ExecutionAnswer>): Promise<ExecutionAnswer> {
    return request.finally(this.endReading);
  }

  private readonly endReading = () => {
    this.reading = undefined;
  };
}
