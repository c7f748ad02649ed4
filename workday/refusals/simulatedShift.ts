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
import { UnexpectedFailure } from '../expectedFailures';
import type { BuildSwitches } from '../phone/program';
import { type Intercept, SimulatedPhone } from '../phone/simulatedPhone';
import type { Scenario, Steps } from './scenarios';

export const WORKER = 'joao@sabia.example';
export const COLLEAGUE = 'luana@sabia.example';
export const PLANNER = 'thiago@sabia.example';
export const MINUTE = 60_000;
/**
 * The order is that of the day: a shift starts in 'morning', and playScenario moves it to 'field'
 * and then to 'evening'. Phase is derived from this list, so a new entry extends the type as well.
 */
export const PHASES = ['morning', 'field', 'evening'] as const;
export type Phase = (typeof PHASES)[number];

type Act = (shift: SimulatedShift) => unknown;

/** What a planner does while the worker is offline. */
export interface PlannerAction {
  /** Runs before the phone has sent anything. */
  early?: Act;
  /** Runs when the server already knows the execution. */
  late?: Act;
  /** Undoes the change, if that ever happens. */
  undo?: Act;
}

interface Circumstances extends PlannerAction {
  /** Whether the worker keeps the app open for more than an hour after reconnecting. */
  isLong?: boolean;
}

/**
 * Belongs to one server for one day, as the constructor empties and trims the portal data of that
 * server. Steps reach the phone through retryUntilDone, while requests of other people go straight
 * to the server through sendRequestAs.
 */
export class SimulatedShift {
  phase: Phase = 'morning';
  readonly phone: SimulatedPhone;
  readonly portal: Portal;
  readonly target: Target;
  /**
   * Unset until addForm has run, which the compiler doesn't check because of the exclamation mark.
   */
  form!: Form;
  readonly identity;

  constructor(
    readonly server: TestServer,
    intercept: Intercept,
    switches?: BuildSwitches,
  ) {
    const { data } = server.backend;
    this.portal = getPortalByName(data, SUPERMARKETS);
    // Starts without executions, deleted executions or forms, so that what the portal holds later
    // comes from this shift.
    for (const records of ['execucoes', 'execucoes_excluidas', 'formularios'] as const) {
      this.portal[records].clear();
    }
    const usuarioId = this.accountIdOf(WORKER);
    const places = [...this.portal.alvos.values()];
    // Takes the first place for which the worker is mainly responsible; without one, the shift
    // can't start.
    const target = places.find((place) => mainResponsibleIdOf(place) === usuarioId);
    if (!target) throw new Error('There is nowhere to go.');
    // Iterates over the copied list, so deleting from the map doesn't disturb the loop.
    for (const { id } of places) if (id !== target.id) this.portal.alvos.delete(id);
    // Changes the target in place, so this.target and the entry in the portal remain the same
    // object.
    this.target = Object.assign(target, { ativo: true });
    this.identity = {
      serverId: 'tovalin-prod',
      usuarioId,
      empresaId: this.portal.id,
      canOperateExecutions: true,
    };
    this.phone = new SimulatedPhone(server, intercept, switches);
  }

  accountIdOf(email: string): string {
    return getAccountByEmail(this.server.backend.data, email).id;
  }

  /** Adds a form with two texts, a photo, two signatures and a number, or only with the texts and the number. */
  addForm({ illustrated = false, hasMedia = true } = {}): Form {
    // The form needs an image from the portal even if illustrated is false, as addForms takes one
    // in any case.
    const [illustration] = this.portal.imagens_perguntas.values();
    if (!illustration) throw new Error('No form has an image.');
    // With media, there are six questions, and a signature comes last, after the number. Without
    // media, three remain: the two texts and the number.
    const questions = [
      shortText('Quem recebeu você?', { obrigatoria: true, illustrated, permite_observacao: true }),
      shortText('O que falta?'),
      ...(hasMedia ? [photo('Foto da gôndola'), signature('Assinatura do gerente')] : []),
      number('Quantos clientes havia?', [0, 40]),
      ...(hasMedia ? [signature('Assinatura do repositor')] : []),
    ];
    const draft = {
      codigo: 'RONDA',
      nome: 'Ronda',
      categoria: 'Rotina',
      sections: [{ nome: 'Ronda', questions }],
    };
    // The fixed seed gives each shift the same random numbers for its form.
    const random = new SampleRandom('the form of the day');
    const { questionTypes } = this.server.backend.data;
    const [{ form }] = addForms(this.portal, [draft], questionTypes, illustration, random) as [SampleForm];
    this.form = form;
    return form;
  }

  /**
   * Assigns the form to the worker at the only target left. The planned day is the UTC date: at
   * 22:00 in a zone three hours behind UTC, it is already that of the next day.
   */
  async planExecution(form: Form): Promise<string> {
    const { id } = await this.sendRequestAs<ExecutionRecord>(PLANNER, 'POST /execucoes', {
      formulario_id: form.id,
      alvo_id: this.target.id,
      executor_id: this.identity.usuarioId,
      data_programada_data: new Date().toISOString().slice(0, 10),
    });
    return id;
  }

  /** Sends a request as this user, from a browser. */
  async sendRequestAs<Result>(email: string, request: RequestPattern, body: object = {}): Promise<Result> {
    const as = await this.server.signIn(email, SUPERMARKETS);
    const { status, data, code } = await this.server.call<Result>(request, { as, body });
    // Turns a refusal into an exception, so callers get data only for a status below 300. Inside a
    // step, retryUntilDone would catch it and try again; in a planner's early or late action, it
    // ends the scenario.
    if (status >= 300) throw new Error(`${request} was refused: ${status} ${code}`);
    return data;
  }

  /**
   * Runs the steps in the order of their keys, and starts one only after the one before has
   * succeeded.
   */
  private async work(steps: Steps): Promise<void> {
    for (const step of Object.entries(steps)) await this.retryUntilDone(...step);
  }

  /** Retries a failed action every ten minutes, after restarting the app if it was killed. */
  async retryUntilDone<Result>(name: string, act: () => Promise<Result>): Promise<Result> {
    let last: unknown;
    // Twelve attempts with ten minutes after each failure make at least two simulated hours before
    // the worker gives up.
    for (let attempt = 0; attempt < 12; attempt += 1) {
      try {
        await this.openAppAndSignIn();
        return await this.phone.runInApp(act);
      } catch (failure) {
        // An unexpected failure ends the day at once, as a later success would hide it.
        if (failure instanceof UnexpectedFailure) throw failure;
        last = failure;
      }
      // after an hour without success, the worker goes where there is a connection
      if (attempt === 6 && !this.phone.isConnected) await this.connectBriefly();
      await this.passTime(10 * MINUTE);
    }
    throw new UnexpectedFailure(`Whoever ${name} never succeeds: ${last}`);
  }

  /**
   * Can be called before any action: it opens the app only if it isn't running, and signs in only
   * if the session is gone.
   */
  async openAppAndSignIn(): Promise<void> {
    if (!this.phone.isAppRunning) await this.phone.open();
    const { SessionStore } = this.phone.app;
    if (SessionStore.get()) return;
    SessionStore.set(await this.server.signIn(WORKER, SUPERMARKETS));
    await this.phone.passTimeInBackground(0);
  }

  /** Lets time pass, and then runs the page's scheduled sync. */
  async passTime(time: number): Promise<void> {
    await this.phone.passTimeInBackground(time);
    const { phone, identity } = this;
    // Checked after the wait, as the app or the connection may have gone in the meantime.
    if (!phone.isAppRunning || !phone.isConnected) return;
    const run = async () => {
      const { downloadWork, sendWaitingWork } = phone.app;
      // Sends before it downloads, so that the download can already reflect what the phone has
      // sent.
      await sendWaitingWork(identity);
      await downloadWork(identity, { retryPreparations: false });
    };
    // An ordinary failure of the scheduled sync is dropped, as a later call of passTime syncs
    // again. Only an unexpected one reaches the caller.
    await phone.runInApp(run).catch((failure) => {
      if (failure instanceof UnexpectedFailure) throw failure;
    });
  }

  /**
   * The order matters: early runs offline before the field work, and late runs after a short
   * connection has given the phone a chance to send that work. The afternoon then goes on offline,
   * with whatever the planner has changed.
   */
  async playScenario(scenario: Scenario, { early, late, isLong = false }: Circumstances = {}): Promise<void> {
    await scenario.plan?.();
    await this.work(scenario.morning);
    // Gives the phone one sync with the morning's work before the connection goes.
    await this.passTime(MINUTE);

    this.phase = 'field';
    await this.phone.setConnected(false);
    await early?.(this);
    await this.work(scenario.field);
    await this.connectBriefly();
    await late?.(this);
    await this.work(scenario.afternoon);
    await this.verifyShown(scenario);

    this.phase = 'evening';
    await this.phone.setConnected(true);
    // A long evening has five looks of 15 minutes, thus 75 minutes; a short one has a single look.
    for (let look = 0; look < (isLong ? 5 : 1); look += 1) {
      // A failure to open the app or to sign in costs only this look. If the app isn't running,
      // passTime just lets the time pass.
      await this.openAppAndSignIn().catch(() => {});
      await this.passTime(15 * MINUTE);
    }
    await this.triggerAllSyncs();
  }

  /**
   * Runs before the evening's reconnection, so it checks what the phone shows from its own data.
   * Scenarios without such a check skip it.
   */
  async verifyShown({ verifyShown }: Scenario): Promise<void> {
    if (verifyShown) await this.retryUntilDone('opens the form again', verifyShown);
  }

  /**
   * Leaves the phone offline, whatever its state was before.
   */
  private async connectBriefly(): Promise<void> {
    await this.phone.setConnected(true);
    await this.passTime(MINUTE);
    await this.phone.setConnected(false);
  }

  /** Causes a sync on all usual occasions: a reconnection, a restart of the app, and the scheduler. */
  async triggerAllSyncs(): Promise<void> {
    // Disconnects first, so that the next line is a real change even if the phone was online.
    await this.phone.setConnected(false);
    await this.phone.setConnected(true);
    await this.passTime(10 * MINUTE);
    void this.phone.killApp();
    // The action is empty, as the retry loop itself opens the app and signs in before it runs an
    // action.
    await this.retryUntilDone('opens the app', async () => {});
    await this.passTime(10 * MINUTE);
  }
}
