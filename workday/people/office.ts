/** A planner: creates executions, and takes them away or changes them while workers fill them. */
import type { SessionRecord } from '../../src/client/records/account';
import type { AnswerPayload } from '../../src/form/records/executionRecords';
import { sha256Hex } from '../../src/text/data/digests';
import { getAccountByEmail, getPortalByName, type Portal } from '../../standins/backend/data/backendData';
import type { Execution } from '../../standins/backend/data/executions';
import type { SampleRandom } from '../../standins/backend/sample/random';
import type { RequestPattern } from '../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../standins/backend/testing/testServer';
import type { Answers, Content } from './notebook';

interface OfficePlan {
  portal: string;
  planner: string;
  forms: string[];
  /** User who gets the executions that are taken from a worker. */
  standIn: string;
}

const REASON = { motivo_cancelamento: 'Loja fechada' };

export class Office {
  /** What the server held of an execution when its worker lost it, or finished it in a browser. */
  readonly taken = new Map<string, Content>();
  /** Answers that workers have given in a browser, by execution. */
  readonly atDesk = new Map<string, Answers>();
  /** Former workers of the executions that the substitute got. */
  private readonly previousWorkers = new Map<string, string | null>();
  /** Finished executions that the worker has to correct. */
  readonly reopened = new Set<string>();

  private constructor(
    private readonly server: TestServer,
    private readonly dice: SampleRandom,
    private readonly plan: OfficePlan,
    private readonly planner: SessionRecord,
    readonly portal: Portal,
  ) {}

  static async open(server: TestServer, dice: SampleRandom, plan: OfficePlan): Promise<Office> {
    const portal = getPortalByName(server.backend.data, plan.portal);
    // removes the sample executions: the day begins with those that the planner creates
    portal.execucoes.clear();
    return new Office(server, dice, plan, await server.signIn(plan.planner, plan.portal), portal);
  }

  /** Creates executions until the worker has `amount` pending ones. */
  async handOut(workerId: string, amount: number): Promise<void> {
    const isWaiting = ({ record }: Execution) =>
      record.usuario_id === workerId && record.status === 'PENDENTE';
    const waiting = [...this.portal.execucoes.values()].filter(isWaiting).length;
    const forms = [...this.portal.formularios.values()].filter(({ nome }) => this.plan.forms.includes(nome));
    for (let count = waiting; count < amount; count += 1) {
      await this.ask('POST /execucoes', {
        formulario_id: this.dice.pick(forms).id,
        alvo_id: this.anyTarget(),
        executor_id: workerId,
        data_programada_data: '2026-03-02',
      });
    }
  }

  openWorkOf(workerId: string): string[] {
    return [...this.portal.execucoes.values()].flatMap(({ record: { id, usuario_id, status } }) =>
      usuario_id === workerId && ['PENDENTE', 'EM_ANDAMENTO'].includes(status) ? [id] : [],
    );
  }

  /** Returns an execution to its former worker, unless somebody has begun it; null if there is none. */
  async giveBack(executionIds: string[]): Promise<string | null> {
    const id = executionIds.find(
      (each) =>
        this.previousWorkers.has(each) && this.portal.execucoes.get(each)?.record.status === 'PENDENTE',
    );
    if (!id) return null;
    await this.ask(`PATCH /execucoes/${id}`, { usuario_id: this.previousWorkers.get(id) });
    this.previousWorkers.delete(id);
    this.taken.delete(id);
    return `gives back ${id}`;
  }

  /** Cancels, reassigns, moves, deletes or sends back one of these executions, and says what it did. */
  async stepIn(executionIds: string[]): Promise<string> {
    const ids = executionIds.filter((id) => !this.taken.has(id) && !this.reopened.has(id));
    if (ids.length === 0) return 'finds nothing to change';
    const id = this.dice.pick(ids);
    const { record } = this.execution(id);
    if (record.status === 'FINALIZADA') {
      // sets the status directly, instead of going through a review
      record.status = 'CORRECAO_SOLICITADA';
      this.reopened.add(id);
      return `wants ${id} corrected`;
    }
    const acts: [name: string, request: string, body?: object][] = [
      ['cancels', `POST /execucoes/${id}/cancelar`, REASON],
      ['gives away', `PATCH /execucoes/${id}`, { usuario_id: this.accountId(this.plan.standIn) }],
    ];
    if (record.status === 'PENDENTE') {
      acts.push(['deletes', `DELETE /execucoes/${id}`]);
      acts.push(['moves', `PATCH /execucoes/${id}`, { alvo_id: this.anyTarget(record.alvo_id) }]);
    }
    const [name, request, body] = this.dice.pick(acts);
    const { usuario_id } = record;
    if (!(await this.ask(request, body))) return `is too late for ${id}`;
    if (name === 'gives away') this.previousWorkers.set(id, usuario_id);
    await this.noteTaken(id);
    return `${name} ${id}`;
  }

  async noteTaken(executionId: string): Promise<void> {
    this.taken.set(executionId, await this.held(executionId));
  }

  async noteDeskAnswer(executionId: string, answer: AnswerPayload): Promise<void> {
    this.atDesk.set(executionId, { ...this.atDesk.get(executionId), [answer.pergunta_id]: answer });
    if (this.taken.has(executionId)) await this.noteTaken(executionId);
  }

  async move(executionIds: string[]): Promise<void> {
    for (const id of executionIds) {
      const { alvo_id } = this.execution(id).record;
      await this.ask(`PATCH /execucoes/${id}`, { alvo_id: this.anyTarget(alvo_id) });
    }
  }

  async cancel(executionId: string): Promise<void> {
    await this.ask(`POST /execucoes/${executionId}/cancelar`, REASON);
  }

  execution(executionId: string): Execution {
    const { execucoes, execucoes_excluidas } = this.portal;
    const execution = execucoes.get(executionId) ?? execucoes_excluidas.get(executionId);
    if (!execution) throw new Error(`The server has lost ${executionId}.`);
    return execution;
  }

  async held(executionId: string): Promise<Content> {
    const { record, midias } = this.execution(executionId);
    const media: Record<string, string[]> = {};
    for (const { resposta_id, arquivo } of midias) {
      const { pergunta_id = '' } = record.respostas.find(({ id }) => id === resposta_id) ?? {};
      media[pergunta_id] = [...(media[pergunta_id] ?? []), await sha256Hex(new Uint8Array(arquivo.bytes))];
    }
    const answers = Object.fromEntries(record.respostas.map((answer) => [answer.pergunta_id, answer]));
    return structuredClone({ answers, media, observation: record.observacao_final });
  }

  private accountId(email: string): string {
    return getAccountByEmail(this.server.backend.data, email).id;
  }

  private anyTarget(but?: string | null): string {
    const targets = [...this.portal.alvos.values()].filter(({ id, ativo }) => ativo && id !== but);
    return this.dice.pick(targets).id;
  }

  /** Returns false if the execution has changed meanwhile, or is gone. */
  private async ask(request: string, body?: object): Promise<boolean> {
    const { status, code } = await this.server.call(request as RequestPattern, { as: this.planner, body });
    if (status >= 300 && ![404, 409].includes(status))
      throw new Error(`${request} was refused: ${status} ${code}`);
    return status < 300;
  }
}
