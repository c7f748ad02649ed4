/** Those who plan the work: they hand it out, and take it away or change it while somebody is filling it. */

import { accountOf, type Portal, portalNamed } from '../../../standins/backend/data/backendData';
import type { Execution } from '../../../standins/backend/data/executions';
import type { SampleRandom } from '../../../standins/backend/sample/random';
import type { RequestPattern } from '../../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../../standins/backend/testing/testServer';
import type { SessionRecord } from '../../client/records/account';
import { sha256Hex } from '../../text/data/digests';
import { digestOfFilling } from './notebook';

export interface OfficePlan {
  portal: string;
  planner: string;
  forms: string[];
  /** Gets what is taken from somebody. */
  standIn: string;
}

export class Office {
  /** What the server held of an execution when the office took it from the worker. */
  readonly taken = new Map<string, string>();

  private constructor(
    private readonly server: TestServer,
    private readonly plan: OfficePlan,
    private readonly planner: SessionRecord,
    readonly portal: Portal,
  ) {}

  static async open(server: TestServer, plan: OfficePlan): Promise<Office> {
    const portal = portalNamed(server.backend.data, plan.portal);
    // the day begins with what the office hands out, and nothing else
    portal.execucoes.clear();
    return new Office(server, plan, await server.signIn(plan.planner, plan.portal), portal);
  }

  async handOut(dice: SampleRandom, workerId: string): Promise<string> {
    const name = dice.pick(this.plan.forms);
    const form = [...this.portal.formularios.values()].find(({ nome }) => nome === name);
    const { data, status, code } = await this.ask<{ id: string }>('POST /execucoes', {
      formulario_id: form?.id,
      alvo_id: this.anyTarget(dice),
      executor_id: workerId,
      data_programada_data: '2026-03-02',
    });
    if (status !== 201) throw new Error(`The office can't hand out "${name}": ${code}`);
    return data.id;
  }

  /** The office may be too late: then nothing happens. */
  async disturb(dice: SampleRandom, executionId: string): Promise<string> {
    const standIn = accountOf(this.server.backend.data, this.plan.standIn).id;
    const acts: Record<string, () => Promise<{ status: number }>> = {
      cancels: () =>
        this.ask(`POST /execucoes/${executionId}/cancelar`, { motivo_cancelamento: 'Loja fechada' }),
      deletes: () => this.ask(`DELETE /execucoes/${executionId}`),
      'gives away': () => this.ask(`PATCH /execucoes/${executionId}`, { usuario_id: standIn }),
      'changes the target of': () =>
        this.ask(`PATCH /execucoes/${executionId}`, { alvo_id: this.anyTarget(dice) }),
    };
    const name = dice.pick(Object.keys(acts));
    const { status } = (await acts[name]?.()) ?? { status: 0 };
    if (status < 300) this.taken.set(executionId, await this.held(executionId));
    return `the office ${name} it: ${status}`;
  }

  /** Ends an execution that its worker could neither send nor give up. */
  async cancel(executionId: string): Promise<void> {
    const { status, code } = await this.ask(`POST /execucoes/${executionId}/cancelar`, {
      motivo_cancelamento: 'Refeita',
    });
    if (status >= 300) throw new Error(`The office can't cancel ${executionId}: ${code}`);
  }

  execution(executionId: string): Execution {
    const { execucoes, execucoes_excluidas } = this.portal;
    const execution = execucoes.get(executionId) ?? execucoes_excluidas.get(executionId);
    if (!execution) throw new Error(`The server has lost ${executionId}.`);
    return execution;
  }

  /** All that the server holds of it, in the words of the notebooks. */
  async held(executionId: string): Promise<string> {
    const { record, midias } = this.execution(executionId);
    const media: Record<string, string[]> = {};
    for (const { resposta_id, arquivo } of midias) {
      const question = record.respostas.find(({ id }) => id === resposta_id)?.pergunta_id ?? 'no question';
      media[question] = [...(media[question] ?? []), await sha256Hex(new Uint8Array(arquivo.bytes))];
    }
    const questions = record.formulario_snapshot.secoes.flatMap((section) => section.questions);
    const answers = Object.fromEntries(record.respostas.map((answer) => [answer.pergunta_id, answer]));
    return digestOfFilling(questions, { answers, media, observation: record.observacao_final });
  }

  private anyTarget(dice: SampleRandom): string {
    return dice.pick([...this.portal.alvos.values()].filter(({ ativo }) => ativo)).id;
  }

  private ask<Data>(request: string, body?: unknown) {
    return this.server.call<Data>(request as RequestPattern, { as: this.planner, body });
  }
}
