/** What every day has in common: an office with one form and one place, and a worker who doesn't give up easily. */
import { accountOf, type Portal, portalNamed } from '../../../../standins/backend/data/backendData';
import type { Form } from '../../../../standins/backend/data/forms';
import { principalIdOf, type Target } from '../../../../standins/backend/data/targets';
import { addForms } from '../../../../standins/backend/sample/forms/forms';
import { photo, shortText, signature } from '../../../../standins/backend/sample/forms/questionDrafts';
import { SUPERMARKETS } from '../../../../standins/backend/sample/portals';
import { SampleRandom } from '../../../../standins/backend/sample/random';
import type { TestServer } from '../../../../standins/backend/testing/testServer';
import type { ExecutionRecord } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import { Fault, Killed } from '../mishaps';
import { Handset, type Meet } from '../phone/handset';

const WORKER = 'joao@sabia.example';
const PLANNER = 'thiago@sabia.example';
const MINUTE = 60_000;

/**
 * The order counts: the tests compare phases by their place in this list.
 */
export const PHASES = ['morning', 'field', 'evening'] as const;
export type Phase = (typeof PHASES)[number];

/**
 * Shift.persist may run act up to twelve times, so act must bear repetition or come with an isDone
 * that notices earlier success.
 */
export interface Step {
  name: string;
  /** Whether the phone has kept it already, though it may have said otherwise. */
  isDone?(): Promise<boolean>;
  act(): Promise<unknown>;
}

/**
 * One day of one worker with one phone. The server outlives it, so the constructor first clears
 * away what an earlier day has left in the portal.
 */
export class Shift {
  phase: Phase = 'morning';
  readonly phone: Handset;
  readonly portal: Portal;
  readonly form: Form;
  readonly target: Target;
  readonly identity;

  constructor(
    readonly server: TestServer,
    meet: Meet,
    hasImages: boolean,
  ) {
    const { data } = server.backend;
    this.portal = portalNamed(data, SUPERMARKETS);
    // Must come before the new form is added. The verdict compares all executions of the portal,
    // so a leftover one would count as a fault.
    for (const records of ['execucoes', 'execucoes_excluidas', 'formularios'] as const) {
      this.portal[records].clear();
    }
    [this.form] = formsOfTheDay(server, this.portal, hasImages) as [Form];
    const usuarioId = accountOf(data, WORKER).id;
    const places = [...this.portal.alvos.values()];
    // An active place that is the worker's own. The others are deleted below, so that this is the
    // only one on offer.
    const target = places.find((place) => place.ativo && principalIdOf(place) === usuarioId);
    if (!target) throw new Error('There is nowhere to go.');
    for (const { id } of places) if (id !== target.id) this.portal.alvos.delete(id);
    this.target = target;
    this.identity = {
      serverId: 'tovalin-prod',
      usuarioId,
      empresaId: this.portal.id,
      canOperateExecutions: true,
    };
    this.phone = new Handset(server, meet);
  }

  /**
   * Read from the form at each use, so the verdict goes by the questions as they then are, while a
   * road keeps those it was made with.
   */
  get questions(): FormQuestion[] {
    return this.form.secoes.flatMap(({ questions }) => questions);
  }

  /** The office plans it for the worker. */
  async handOut(): Promise<string> {
    const { data } = await this.server.call<ExecutionRecord>('POST /execucoes', {
      as: await this.server.signIn(PLANNER, SUPERMARKETS),
      body: {
        formulario_id: this.form.id,
        alvo_id: this.target.id,
        executor_id: this.identity.usuarioId,
        data_programada_data: new Date().toISOString().slice(0, 10),
      },
    });
    return data.id;
  }

  async beginAtDesk(executionId: string): Promise<void> {
    const session = await this.server.signIn(WORKER, SUPERMARKETS);
    await this.server.call(`POST /execucoes/${executionId}/iniciar`, { as: session, body: {} });
  }

  /**
   * The act is empty because persist itself opens the app and signs the worker in before each
   * attempt.
   */
  async takePhone(): Promise<void> {
    await this.persist({ name: 'opens the app', act: async () => {} });
  }

  /** As people do: what fails is tried again ten minutes later, in an app that was closed in a new one. */
  async persist({ name, isDone, act }: Step): Promise<void> {
    let last: unknown;
    // Twelve attempts ten minutes apart cover about two hours, more than the longest refusal. If
    // one for an hour is first met at minute 0, the attempt at minute 50 still fails and the
    // seventh, at minute 60, gets through.
    for (let attempt = 0; attempt < 12; attempt += 1) {
      try {
        await this.lookAtPhone();
        await this.phone.during(async () => {
          // Asked before the first attempt too, and inside during, like the act itself.
          if (!(await isDone?.())) await act();
        });
        return;
      } catch (failure) {
        // A Fault is a verdict on the program and not a mishap of the day, so trying again must
        // not cover it up.
        if (failure instanceof Fault) throw failure;
        last = failure;
      }
      await this.goOn(10 * MINUTE);
    }
    throw new Fault(`Whoever ${name} never succeeds: ${last}`);
  }

  private async lookAtPhone(): Promise<void> {
    if (!this.phone.isOpen) await this.phone.open();
    const { SessionStore } = this.phone.app;
    // A session that outlived the restart is kept. The worker signs in again only when it is gone,
    // for instance because the program dropped it after a refusal.
    if (SessionStore.get()) return;
    SessionStore.set(await this.server.signIn(WORKER, SUPERMARKETS));
    await this.phone.rest(0);
  }

  /** Time goes by, and the page's own scheduler has its run. */
  async goOn(time: number): Promise<void> {
    await this.phone.rest(time);
    const { phone, identity } = this;
    // Asked only after the rest, since the app may have ended while time went by.
    if (!phone.isOpen || !phone.isConnected) return;
    const run = async () => {
      const { stores, sendWaitingWork, receiveMobileTargetsAutomatically } = phone.app;
      // Without a catch of its own: if sending fails, the rest of this round is skipped. The calls
      // after it each swallow their failure, so one of them can't keep the next from running.
      await sendWaitingWork(identity);
      await stores.mobileWorkPackageCoordinator.sync(identity).catch(() => {});
      await stores.offlineManualCreationCoordinator
        .syncOfflineCreationCatalog(identity, { includeTargets: false, structureMaxAgeMs: 15 * MINUTE })
        .catch(() => {});
      await receiveMobileTargetsAutomatically().catch(() => {});
    };
    // An ordinary failure is left to the next round; only a Fault ends the day.
    await phone.during(run).catch((failure) => {
      if (failure instanceof Fault) throw failure;
    });
  }

  /** An hour and more, a return of the line, a new start: all that an ordinary evening brings. */
  async evening(isLong: boolean): Promise<void> {
    // Set before the line returns, so that what the program asks on reconnecting already counts as
    // the evening's.
    this.phase = 'evening';
    await this.phone.connect(true);
    // Five looks of 15 minutes make 75, which outlasts a refusal for an hour; otherwise one look
    // is enough.
    for (let look = 0; look < (isLong ? 5 : 1); look += 1) {
      await this.takePhoneQuietly();
      await this.goOn(15 * MINUTE);
    }
    await this.phone.connect(false);
    await this.phone.connect(true);
    await this.goOn(10 * MINUTE);
    // The new start shows whether the work was kept on the phone or only in the memory of the
    // running program.
    this.phone.end();
    await this.takePhone();
    await this.goOn(10 * MINUTE);
  }

  private async takePhoneQuietly(): Promise<void> {
    // Tried once, without persist's repetitions: a failed look is noted and the evening goes on.
    // Killed isn't noted, as it only says that the app has ended.
    await this.lookAtPhone().catch((failure) => {
      if (!(failure instanceof Killed)) this.lastFailure = failure;
    });
  }
  lastFailure: unknown;
}

/**
 * The roads take these questions apart by position, so their order must stay as it is. Only the
 * first can carry an image, borrowed from those the portal already has, and the fixed seed gives
 * each day the same random choices.
 */
function formsOfTheDay({ backend }: TestServer, portal: Portal, illustrated: boolean): Form[] {
  const [illustration] = portal.imagens_perguntas.values();
  if (!illustration) throw new Error('No form has an image.');
  const draft = {
    codigo: 'RONDA',
    nome: 'Ronda',
    categoria: 'Rotina',
    sections: [
      {
        nome: 'Ronda',
        questions: [
          shortText('Quem recebeu você?', { obrigatoria: true, illustrated }),
          shortText('O que falta?'),
          photo('Foto da gôndola'),
          signature('Assinatura'),
        ],
      },
    ],
  };
  const types = backend.data.questionTypes;
  return addForms(portal, [draft], types, illustration, new SampleRandom('the form of the day')).map(
    ({ form }) => form,
  );
}
