/** A planner: creates executions, and takes them away or changes them while workers fill them. */
import { questionsIn } from '../../src/app/runner/state/runnerState';
import type { SessionRecord } from '../../src/client/records/account';
import type { AnswerPayload } from '../../src/form/records/executionRecords';
import { parseFormSnapshot } from '../../src/form/records/formRecords';
import { sha256Hex } from '../../src/text/data/digests';
import { getAccountByEmail, getPortalByName, type Portal } from '../../standins/backend/data/backendData';
import type { Execution } from '../../standins/backend/data/executions';
import type { SampleRandom } from '../../standins/backend/sample/random';
import type { RequestPattern } from '../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { type AnswersByQuestion, type ExecutionContent, readForm } from './notebook';

interface PlannerOptions {
  portal: string;
  email: string;
  forms: string[];
  /** User who gets the executions that are taken from a worker. */
  substitute: string;
}

const REASON = { motivo_cancelamento: 'Loja fechada' };

export class PlannerAccount {
  /** What the server held of an execution when its worker lost it, or finished it in a browser. */
  readonly takenContent = new Map<string, ExecutionContent>();
  /** Answers that workers have given in a browser, by execution. */
  readonly browserAnswers = new Map<string, AnswersByQuestion>();
  /** Former workers of the executions that the substitute got. */
  private readonly previousWorkers = new Map<string, string | null>();
  /** Finished executions that the worker has to correct. */
  readonly reopened = new Set<string>();

  private constructor(
    private readonly server: TestServer,
    private readonly random: SampleRandom,
    private readonly plan: PlannerOptions,
    private readonly planner: SessionRecord,
    readonly portal: Portal,
  ) {}

  static async open(server: TestServer, random: SampleRandom, plan: PlannerOptions): Promise<PlannerAccount> {
    const portal = getPortalByName(server.backend.data, plan.portal);
    // removes the sample executions: the day begins with those that the planner creates
    portal.execucoes.clear();
    for (const form of portal.formularios.values()) {
      for (const question of questionsIn(form.secoes)) question.permite_observacao = true;
      // discards the frozen copy, so that new executions get the changed form
      form.congelado = null;
    }
    return new PlannerAccount(server, random, plan, await server.signIn(plan.email, plan.portal), portal);
  }

  /** Creates executions until the worker has `amount` pending ones. */
  async ensureOpenExecutions(workerId: string, amount: number): Promise<void> {
    const isWaiting = ({ record }: Execution) =>
      record.usuario_id === workerId && record.status === 'PENDENTE';
    const waiting = [...this.portal.execucoes.values()].filter(isWaiting).length;
    const forms = [...this.portal.formularios.values()].filter(({ nome }) => this.plan.forms.includes(nome));
    for (let count = waiting; count < amount; count += 1) {
      await this.sendRequest('POST /execucoes', {
        formulario_id: this.random.pick(forms).id,
        alvo_id: this.pickRandomTarget(),
        executor_id: workerId,
        data_programada_data: '2026-03-02',
      });
    }
  }

  listOpenExecutions(workerId: string): string[] {
    return [...this.portal.execucoes.values()].flatMap(({ record: { id, usuario_id, status } }) =>
      usuario_id === workerId && ['PENDENTE', 'EM_ANDAMENTO'].includes(status) ? [id] : [],
    );
  }

  /** Returns an execution to its former worker, unless somebody has begun it; null if there is none. */
  async giveBackExecution(executionIds: string[]): Promise<string | null> {
    const id = executionIds.find(
      (each) =>
        this.previousWorkers.has(each) && this.portal.execucoes.get(each)?.record.status === 'PENDENTE',
    );
    if (!id) return null;
    await this.sendRequest(`PATCH /execucoes/${id}`, { usuario_id: this.previousWorkers.get(id) });
    this.previousWorkers.delete(id);
    this.takenContent.delete(id);
    return `gives back ${id}`;
  }

  /** Cancels, reassigns, moves, deletes or sends back one of these executions, and says what it did. */
  async changeRandomExecution(executionIds: string[]): Promise<string> {
    const ids = executionIds.filter((id) => !this.takenContent.has(id) && !this.reopened.has(id));
    if (ids.length === 0) return 'finds nothing to change';
    const id = this.random.pick(ids);
    const { record } = this.execution(id);
    if (record.status === 'FINALIZADA') {
      // sets the status directly, instead of going through a review
      record.status = 'CORRECAO_SOLICITADA';
      this.reopened.add(id);
      return `wants ${id} corrected`;
    }
    const acts: [name: string, request: string, body?: object][] = [
      ['cancels', `POST /execucoes/${id}/cancelar`, REASON],
      ['gives away', `PATCH /execucoes/${id}`, { usuario_id: this.accountId(this.plan.substitute) }],
    ];
    if (record.status === 'PENDENTE') {
      acts.push(['deletes', `DELETE /execucoes/${id}`]);
      acts.push(['moves', `PATCH /execucoes/${id}`, { alvo_id: this.pickRandomTarget(record.alvo_id) }]);
    }
    const [name, request, body] = this.random.pick(acts);
    const { usuario_id } = record;
    if (!(await this.sendRequest(request, body))) return `is too late for ${id}`;
    if (name === 'gives away') this.previousWorkers.set(id, usuario_id);
    await this.recordTakenContent(id);
    return `${name} ${id}`;
  }

  async recordTakenContent(executionId: string): Promise<void> {
    this.takenContent.set(executionId, await this.readServerContent(executionId));
  }

  async recordBrowserAnswer(executionId: string, answer: AnswerPayload): Promise<void> {
    this.browserAnswers.set(executionId, {
      ...this.browserAnswers.get(executionId),
      [answer.pergunta_id]: answer,
    });
    if (this.takenContent.has(executionId)) await this.recordTakenContent(executionId);
  }

  async moveExecutions(executionIds: string[]): Promise<void> {
    for (const id of executionIds) {
      const { alvo_id } = this.execution(id).record;
      await this.sendRequest(`PATCH /execucoes/${id}`, { alvo_id: this.pickRandomTarget(alvo_id) });
    }
  }

  async cancel(executionId: string): Promise<void> {
    await this.sendRequest(`POST /execucoes/${executionId}/cancelar`, REASON);
  }

  execution(executionId: string): Execution {
    const { execucoes, execucoes_excluidas } = this.portal;
    const execution = execucoes.get(executionId) ?? execucoes_excluidas.get(executionId);
    if (!execution) throw new Error(`The server has lost ${executionId}.`);
    return execution;
  }

  async readServerContent(executionId: string): Promise<ExecutionContent> {
    const { record, midias } = this.execution(executionId);
    const media: Record<string, string[]> = {};
    for (const { resposta_id, arquivo } of midias) {
      const { pergunta_id = '' } = record.respostas.find(({ id }) => id === resposta_id) ?? {};
      media[pergunta_id] = [...(media[pergunta_id] ?? []), await sha256Hex(new Uint8Array(arquivo.bytes))];
    }
    const { secoes: sections } = parseFormSnapshot(record.formulario_snapshot);
    return structuredClone({ ...readForm({ execution: record, sections }), media });
  }

  private accountId(email: string): string {
    return getAccountByEmail(this.server.backend.data, email).id;
  }

  private pickRandomTarget(but?: string | null): string {
    const targets = [...this.portal.alvos.values()].filter(({ id, ativo }) => ativo && id !== but);
    return this.random.pick(targets).id;
  }

  /** Returns false if the execution has changed meanwhile, or is gone. */
  private async sendRequest(request: string, body?: object): Promise<boolean> {
    const { status, code } = await this.server.call(request as RequestPattern, { as: this.planner, body });
    if (status >= 300 && ![404, 409].includes(status))
      throw new Error(`${request} was refused: ${status} ${code}`);
    return status < 300;
  }
}
