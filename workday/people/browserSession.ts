/** A worker's browser, in which they start, answer and finish executions that are also on their phone. */
import type { SessionRecord } from '../../src/client/records/account';
import { isMediaQuestion } from '../../src/form/questionTypes';
import type { FormQuestion } from '../../src/form/records/formRecords';
import { listQuestions } from '../../standins/backend/executions/filling/answers';
import type { SampleRandom } from '../../standins/backend/sample/random';
import type { RequestPattern } from '../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../standins/backend/testing/testServer';
import type { PlannerAccount } from './plannerAccount';
import { randomAnswer } from './randomAnswers';

export class BrowserSession {
  /**
   * Stays null until the first request signs in, then serves all later requests of this object.
   */
  private session: SessionRecord | null = null;

  constructor(
    private readonly server: TestServer,
    private readonly random: SampleRandom,
    private readonly email: string,
    private readonly planner: PlannerAccount,
  ) {}

  async start(executionId: string): Promise<void> {
    // The result is ignored, so a start refused with 404, 409 or 422 passes silently.
    await this.sendRequest(`POST /execucoes/${executionId}/iniciar`, {});
  }

  /**
   * Without a given question, one is picked at random from the execution's non-media questions.
   */
  async answer(
    executionId: string,
    question = this.random.pick(this.questionsOf(executionId)),
    isRequired = false,
  ) {
    const { respostas } = this.planner.execution(executionId).record;
    // The planner's record decides between replacing and creating: a question that already has an
    // answer there is sent as PUT to that answer's id, any other as POST.
    const known = respostas.find(({ pergunta_id }) => pergunta_id === question.id);
    const answer = randomAnswer(this.random, question, isRequired);
    const path = `/execucoes/${executionId}/respostas`;
    const request = known ? `PUT ${path}/${known.id}` : `POST ${path}`;
    // The planner learns of the answer only once the server has accepted it, so a refused one
    // leaves no trace there.
    if (await this.sendRequest(request, answer)) await this.planner.recordBrowserAnswer(executionId, answer);
  }

  /** Answers required questions first. */
  async finish(executionId: string): Promise<void> {
    // Answers go out one at a time, and the record is read again for each question because it may
    // have changed during the previous await.
    for (const question of this.questionsOf(executionId)) {
      const { respostas } = this.planner.execution(executionId).record;
      const isAnswered = respostas.some(({ pergunta_id }) => pergunta_id === question.id);
      if (question.obrigatoria && !isAnswered) await this.answer(executionId, question, true);
    }
    // Required media questions are not filled in here, since questionsOf leaves them out. The
    // finish request is sent even if one of the answers above was refused.
    const isFinished = await this.sendRequest(`POST /execucoes/${executionId}/finalizar`, {});
    if (isFinished) await this.planner.recordTakenContent(executionId);
  }

  private questionsOf(executionId: string): FormQuestion[] {
    const { record } = this.planner.execution(executionId);
    return listQuestions(record.formulario_snapshot).filter((question) => !isMediaQuestion(question));
  }

  /** Returns false if somebody else has changed or ended the execution before. */
  private async sendRequest(request: string, body: object): Promise<boolean> {
    // Signing in waits until the first request, so a browser that is never used makes no sign-in
    // call.
    this.session ??= await this.server.signIn(this.email, this.planner.portal.nome);
    const { status, code } = await this.server.call(request as RequestPattern, { as: this.session, body });
    // Only these three statuses count as an expected refusal and give false. For example, 409
    // returns false, while 500 or 401 throws with the request, status and code in the message.
    if (status >= 300 && ![404, 409, 422].includes(status)) throw new Error(`${request}: ${status} ${code}`);
    return status < 300;
  }
}
