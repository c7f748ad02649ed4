/** A simulated working day with one form, one target and a worker who retries whatever fails. */
import type { ExecutionRecord } from '../../src/form/records/executionRecords';
import { getAccountByEmail, getPortalByName, type Portal } from '../../standins/backend/data/backendData';
import type { Form } from '../../standins/backend/data/forms';
import { mainResponsibleIdOf, type Target } from '../../standins/backend/data/targets';
import { addForms, type SampleForm } from '../../standins/backend/sample/forms/forms';
import { number, photo, shortText, signature } from '../../standins/backend/sample/forms/questionDrafts';
import { SUPERMARKETS } from '../../standins/backend/sample/portals';
import { SampleRandom } from '../../standins/backend/sample/random';
import type { RequestPattern } from '../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { Fault } from '../mishaps';
import { Handset, type Meet } from '../phone/handset';
import type { Scenario, Steps } from './scenarios';

export const WORKER = 'joao@sabia.example';
export const COLLEAGUE = 'luana@sabia.example';
export const PLANNER = 'thiago@sabia.example';
export const MINUTE = 60_000;
export const PHASES = ['morning', 'field', 'evening'] as const;
export type Phase = (typeof PHASES)[number];

type Act = (shift: Shift) => unknown;

/** What a planner does while the worker is offline. */
export interface OfficeWork {
  /** Runs before the phone has sent anything. */
  early?: Act;
  /** Runs when the server already knows the execution. */
  late?: Act;
  /** Undoes the change, if that ever happens. */
  undo?: Act;
}

interface Circumstances extends OfficeWork {
  /** Whether the worker keeps the app open for more than an hour after reconnecting. */
  isLong?: boolean;
}

export class Shift {
  phase: Phase = 'morning';
  readonly phone: Handset;
  readonly portal: Portal;
  readonly target: Target;
  form!: Form;
  readonly identity;

  constructor(
    readonly server: TestServer,
    meet: Meet,
  ) {
    const { data } = server.backend;
    this.portal = getPortalByName(data, SUPERMARKETS);
    for (const records of ['execucoes', 'execucoes_excluidas', 'formularios'] as const) {
      this.portal[records].clear();
    }
    const usuarioId = this.idOf(WORKER);
    const places = [...this.portal.alvos.values()];
    const target = places.find((place) => mainResponsibleIdOf(place) === usuarioId);
    if (!target) throw new Error('There is nowhere to go.');
    for (const { id } of places) if (id !== target.id) this.portal.alvos.delete(id);
    this.target = Object.assign(target, { ativo: true });
    this.identity = {
      serverId: 'tovalin-prod',
      usuarioId,
      empresaId: this.portal.id,
      canOperateExecutions: true,
    };
    this.phone = new Handset(server, meet);
  }

  idOf(email: string): string {
    return getAccountByEmail(this.server.backend.data, email).id;
  }

  /** Adds a form with two texts, a photo, a signature and a number. */
  addForm(illustrated = false): Form {
    const [illustration] = this.portal.imagens_perguntas.values();
    if (!illustration) throw new Error('No form has an image.');
    const questions = [
      shortText('Quem recebeu você?', { obrigatoria: true, illustrated, permite_observacao: true }),
      shortText('O que falta?'),
      photo('Foto da gôndola'),
      signature('Assinatura'),
      number('Quantos clientes havia?', [0, 40]),
    ];
    const draft = {
      codigo: 'RONDA',
      nome: 'Ronda',
      categoria: 'Rotina',
      sections: [{ nome: 'Ronda', questions }],
    };
    const dice = new SampleRandom('the form of the day');
    const { questionTypes } = this.server.backend.data;
    const [{ form }] = addForms(this.portal, [draft], questionTypes, illustration, dice) as [SampleForm];
    this.form = form;
    return form;
  }

  async handOut(form: Form): Promise<string> {
    const { id } = await this.ask<ExecutionRecord>(PLANNER, 'POST /execucoes', {
      formulario_id: form.id,
      alvo_id: this.target.id,
      executor_id: this.identity.usuarioId,
      data_programada_data: new Date().toISOString().slice(0, 10),
    });
    return id;
  }

  /** Sends a request as this user, from a browser. */
  async ask<Result>(email: string, request: RequestPattern, body: object = {}): Promise<Result> {
    const as = await this.server.signIn(email, SUPERMARKETS);
    const { status, data, code } = await this.server.call<Result>(request, { as, body });
    if (status >= 300) throw new Error(`${request} was refused: ${status} ${code}`);
    return data;
  }

  private async work(steps: Steps): Promise<void> {
    for (const step of Object.entries(steps)) await this.persist(...step);
  }

  /** Retries a failed action every ten minutes, after restarting the app if it was killed. */
  async persist<Result>(name: string, act: () => Promise<Result>): Promise<Result> {
    let last: unknown;
    for (let attempt = 0; attempt < 12; attempt += 1) {
      try {
        await this.lookAtPhone();
        return await this.phone.during(act);
      } catch (failure) {
        if (failure instanceof Fault) throw failure;
        last = failure;
      }
      // after an hour without success, the worker goes where there is a connection
      if (attempt === 6 && !this.phone.isConnected) await this.passSignal();
      await this.goOn(10 * MINUTE);
    }
    throw new Fault(`Whoever ${name} never succeeds: ${last}`);
  }

  async lookAtPhone(): Promise<void> {
    if (!this.phone.isOpen) await this.phone.open();
    const { SessionStore } = this.phone.app;
    if (SessionStore.get()) return;
    SessionStore.set(await this.server.signIn(WORKER, SUPERMARKETS));
    await this.phone.rest(0);
  }

  /** Lets time pass, and then runs the page's scheduled sync. */
  async goOn(time: number): Promise<void> {
    await this.phone.rest(time);
    const { phone, identity } = this;
    if (!phone.isOpen || !phone.isConnected) return;
    const run = async () => {
      const { stores, sendWaitingWork } = phone.app;
      await sendWaitingWork(identity);
      await stores.mobileWorkPackageCoordinator.sync(identity);
    };
    await phone.during(run).catch((failure) => {
      if (failure instanceof Fault) throw failure;
    });
  }

  async play(scenario: Scenario, { early, late, isLong = false }: Circumstances = {}): Promise<void> {
    await scenario.plan?.();
    await this.work(scenario.morning);
    await this.goOn(MINUTE);

    this.phase = 'field';
    await this.phone.connect(false);
    await early?.(this);
    await this.work(scenario.field);
    await this.passSignal();
    await late?.(this);
    await this.work(scenario.afternoon);

    this.phase = 'evening';
    await this.phone.connect(true);
    for (let look = 0; look < (isLong ? 5 : 1); look += 1) {
      await this.lookAtPhone().catch(() => {});
      await this.goOn(15 * MINUTE);
    }
    await this.comeHome();
  }

  private async passSignal(): Promise<void> {
    await this.phone.connect(true);
    await this.goOn(MINUTE);
    await this.phone.connect(false);
  }

  /** Causes a sync on all usual occasions: a reconnection, a restart of the app, and the scheduler. */
  async comeHome(): Promise<void> {
    await this.phone.connect(false);
    await this.phone.connect(true);
    await this.goOn(10 * MINUTE);
    void this.phone.end();
    await this.persist('opens the app', async () => {});
    await this.goOn(10 * MINUTE);
  }
}
