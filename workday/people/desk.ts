/** A worker's browser, in which they start, answer and finish executions that are also on their phone. */
import type { SessionRecord } from '../../src/client/records/account';
import { isMediaQuestion } from '../../src/form/questionTypes';
import type { FormQuestion } from '../../src/form/records/formRecords';
import { listQuestions } from '../../standins/backend/executions/filling/answers';
import type { SampleRandom } from '../../standins/backend/sample/random';
import type { RequestPattern } from '../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { anyAnswer } from './answering';
import type { Office } from './office';

/**
 * Sends a worker's requests to the test server and passes the accepted ones on to the office.
 * Questions and stored answers are looked up through `office.execution`, while every change goes
 * through `ask`, which signs in on first use. An accepted answer or finish is then noted at the
 * office, so that its account of the browser's work matches what the server took.
 */
export class Desk {
  private session: SessionRecord | null = null;

  constructor(
    private readonly server: TestServer,
    private readonly dice: SampleRandom,
    private readonly email: string,
    private readonly office: Office,
  ) {}

  async start(executionId: string): Promise<void> {
    await this.ask(`POST /execucoes/${executionId}/iniciar`, {});
  }

  async answer(
    executionId: string,
    question = this.dice.pick(this.questionsOf(executionId)),
    isNeeded = false,
  ) {
    const { respostas } = this.office.execution(executionId).record;
    const known = respostas.find(({ pergunta_id }) => pergunta_id === question.id);
    const answer = anyAnswer(this.dice, question, isNeeded);
    const path = `/execucoes/${executionId}/respostas`;
    // An answer that the record already holds is replaced under its own id; the first one for a
    // question is created.
    const request = known ? `PUT ${path}/${known.id}` : `POST ${path}`;
    if (await this.ask(request, answer)) await this.office.noteDeskAnswer(executionId, answer);
  }

  /** Answers required questions first. */
  async finish(executionId: string): Promise<void> {
    for (const question of this.questionsOf(executionId)) {
      const { respostas } = this.office.execution(executionId).record;
      const isAnswered = respostas.some(({ pergunta_id }) => pergunta_id === question.id);
      // Optional questions stay as they are, and media questions never get here because
      // `questionsOf` leaves them out.
      if (question.obrigatoria && !isAnswered) await this.answer(executionId, question, true);
    }
    const isFinished = await this.ask(`POST /execucoes/${executionId}/finalizar`, {});
    // Noted only after the server has accepted the finish, so the content kept includes the
    // answers given just above.
    if (isFinished) await this.office.noteTaken(executionId);
  }

  private questionsOf(executionId: string): FormQuestion[] {
    const { record } = this.office.execution(executionId);
    return listQuestions(record.formulario_snapshot).filter((question) => !isMediaQuestion(question));
  }

  /** Returns false if somebody else has changed or ended the execution before. */
  private async ask(request: string, body: object): Promise<boolean> {
    // Signs in once and keeps the session; the Portal is named because one account can belong to
    // several.
    this.session ??= await this.server.signIn(this.email, this.office.portal.nome);
    const { status, code } = await this.server.call(request as RequestPattern, { as: this.session, body });
    // A 409 returns false and lets the day go on, whereas a 500 throws and stops it.
    if (status >= 300 && ![404, 409, 422].includes(status)) throw new Error(`${request}: ${status} ${code}`);
    return status < 300;
  }
}
