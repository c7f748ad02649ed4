/**
 * A day in the field, played by dice. Several workers share one phone; they fill and finish what the office hands out,
 * while the line breaks, the app dies, the vault closes and the office changes its mind, at any moment of anything. In
 * the evening all is quiet, and the server must hold what the workers remember.
 */
import { accountOf } from '../../../standins/backend/data/backendData';
import { BUILDINGS, SUPERMARKETS } from '../../../standins/backend/sample/portals';
import { SampleRandom } from '../../../standins/backend/sample/random';
import { startTestServer, type TestServer } from '../../../standins/backend/testing/testServer';
import type { SessionRecord } from '../../client/records/account';
import { codeOf, failureText } from '../../text/data/codedErrors';
import { type App, type SignedIn, startApp } from './app';
import { FieldPhone } from './fieldPhone';
import { Line } from './line';
import { digestOfFilling } from './notebook';
import { Office } from './office';
import { Postmarks } from './postmarks';
import { Fault, type Hands, Worker } from './worker';

/**
 * Kept without parameters, so that a step reads `this.worker` and `this.app` at the time it runs,
 * after any kill or change of worker.
 */
type Act = () => unknown;
type Steps = [weight: number, name: string, step: Act][];

/** The app was killed: whatever waited for it waits for ever. */
class Killed extends Error {}

/**
 * While fewer than six of the worker's executions are pending at the office, a download asks for
 * more; with six it just syncs.
 */
const OPEN_WORK = 6;

/**
 * One life of the app follows another on the same phone: `start` builds each of them, `kill` ends
 * it. The session, the postmarks, the failures and the workers' notebooks outlive the app, so what
 * a worker remembers can be held against what a restarted app shows.
 */
export class Workday implements Hands {
  readonly log: string[] = [];
  readonly failures = new Map<string, number>();
  readonly postmarks = new Postmarks();
  phone: FieldPhone;
  app!: App;
  private line!: Line;
  /**
   * One object for every life of the app. It is changed in place and not replaced, so a restarted
   * app finds the session that its predecessor had.
   */
  private readonly signedIn: SignedIn = { session: null, number: 0 };
  private worker: Worker;
  /** What happens after so many more moments. */
  private trouble: { moments: number; name: string; strike: Act } | null = null;
  /**
   * Placeholders until the constructor calls `start`: a race of no promises never settles.
   */
  private dies: (reason: Killed) => void = () => {};
  private death: Promise<never> = Promise.race([]);

  private constructor(
    readonly dice: SampleRandom,
    private readonly server: TestServer,
    readonly workers: Worker[],
  ) {
    // The phone has to exist before `start`, which hangs its hooks on it. Nobody is signed in yet;
    // `play` sees to that before its first step.
    this.phone = FieldPhone.bought(server);
    this.worker = dice.pick(workers);
    this.start(true);
  }

  static async begin(seed: string): Promise<Workday> {
    const server = await startTestServer();
    return new Workday(new SampleRandom(seed), server, await crew(server));
  }

  /**
   * Begins a life of the app. `isAlive` belongs to this life alone: when the app is killed while
   * its line waits in a moment, that request stays at `never` and can't go on beside the new app.
   */
  private start(isConnected: boolean): void {
    let isAlive = true;
    const never = new Promise<never>(() => {});
    const moment = async (name: string) => {
      await this.moment(name);
      if (!isAlive) await never;
    };
    this.line = new Line(this.server, moment, this.postmarks);
    this.line.isConnected = isConnected;
    this.phone.interfere = (operation) => this.moment(`before ${operation}`);
    this.phone.interfereAfter = (operation) => this.moment(`after ${operation}`);
    this.app = startApp(this.phone, this.line, this.signedIn);
    // `dies` is bound to this life's `isAlive` and promise, so each `start` leaves the previous
    // pair to whoever has kept it.
    this.death = new Promise((_, reject) => {
      this.dies = (reason) => {
        isAlive = false;
        reject(reason);
      };
    });
    // A kill may come when no step is racing against `death`, and Node would report an unhandled
    // rejection. The race in `attempt` still sees the rejection.
    this.death.catch(() => {});
  }

  /**
   * Called by the line and around the phone's operations; counts down to the planned trouble. With
   * 3 moments, two pass and the third strikes.
   */
  private async moment(name: string): Promise<void> {
    if (!this.trouble) return;
    this.trouble.moments -= 1;
    if (this.trouble.moments > 0) return;
    const { name: trouble, strike } = this.trouble;
    // Cleared before the strike, as the strike itself may pass through further moments and would
    // set itself off again.
    this.trouble = null;
    this.log.push(`  ${name}: ${trouble}`);
    await strike();
  }

  private readonly kill = () => {
    // Both are taken before `start` replaces them: afterwards `this.dies` would kill the new app,
    // and the state of the old line would be lost. A broken line stays broken after the restart.
    const { dies, line } = this;
    this.phone = this.phone.killAndReopen();
    this.start(line.isConnected);
    dies(new Killed());
  };

  private readonly disconnect = () => {
    this.line.isConnected = false;
  };

  /** As the session store tells the vault. */
  private changeSession(session: SessionRecord | null): void {
    // Read before the session is overwritten, as the revocation below needs the user who leaves.
    const previous = this.signedIn.session?.user.id;
    this.signedIn.session = session;
    this.signedIn.number += 1;
    const { guard, revocations } = this.app;
    guard.contextChanged(() => revocations.carryOut());
    // Signing out or changing to another user revokes the previous one; a fresh session of the
    // same user doesn't.
    if (previous && previous !== session?.user.id) {
      revocations.add({ serverId: 'tovalin-test', usuarioId: previous });
    }
  }

  /**
   * Asks for the new session first and ends the old one last. If the server refuses the sign-in,
   * worker and session stay as they were; without a line nothing happens at all.
   */
  private async signIn(worker: Worker): Promise<void> {
    if (!this.line.isConnected) return;
    const { session } = this.signedIn;
    const next = await this.server.signIn(worker.email, worker.office.portal.nome);
    this.worker = worker;
    this.changeSession(next);
    if (session)
      await this.server.call('POST /auth/logout', { body: { refresh_token: session.refresh_token } });
  }

  private readonly disturb = async () => {
    const { worker, dice } = this;
    // Picks among executions that this worker has already looked at and the office hasn't taken
    // yet, so that the change meets work in progress. If there are none, nothing happens.
    const ids = [...worker.notebook.keys()].filter((id) => !worker.office.taken.has(id));
    if (ids.length > 0) this.log.push(`  ${await worker.office.disturb(dice, dice.pick(ids))}`);
  };

  private readonly refuseNext = () => {
    const { interference } = this.server.backend;
    // Answer and path are drawn independently, so each of the three refusals can meet each of the
    // three paths.
    const [status, code] = this.dice.pick([
      [503, 'UNAVAILABLE'],
      [429, 'TOO_MANY_REQUESTS'],
      [412, 'OFFLINE_GRANT_INVALID'],
    ] as const);
    interference.refuse(
      this.dice.pick([
        'POST /execucoes/*/sincronizacao-local/db-first',
        'POST /execucoes/minha-rotina/pacote',
        'PUT /execucoes/*/midias-offline/sessoes/*/chunks',
      ] as const),
      status,
      code,
    );
  };

  private readonly refuseGrant = () =>
    this.server.backend.interference.refuse(
      'POST /auth/offline-authorization/challenge',
      403,
      'OFFLINE_AUTHORIZATION_DENIED',
    );

  /**
   * A name listed twice is twice as likely: two in seven for a broken line, one in seven for a
   * locked vault. The list reads `disconnect`, `kill` and `disturb` while the object is being
   * built, so these fields must stay above it.
   */
  private readonly troubles: [name: string, strike: Act][] = [
    ['the line breaks', this.disconnect],
    ['the line breaks', this.disconnect],
    ['the app is killed', this.kill],
    ['the app is killed', this.kill],
    ['the vault is locked', () => this.phone.lock()],
    ['the worker signs out', () => this.changeSession(null)],
    ['the office steps in', this.disturb],
  ];

  /** What somebody does with the phone in hand. */
  private readonly work: Steps = [
    [30, 'answers', () => this.withOpenOne((page) => this.worker.answer(this, page))],
    [6, 'attaches', () => this.withOpenOne((page) => this.attachAny(page))],
    [3, 'remarks', () => this.withOpenOne((page) => this.worker.remark(this, page))],
    [3, 'removes a photo', () => this.withOpenOne((page) => this.worker.removeMedia(this, page))],
    [10, 'finishes', () => this.withOpenOne((page) => this.worker.finish(this, page))],
    [10, 'sends', () => this.app.runner.queue.sync(this.worker.identity)],
    [8, 'downloads', () => this.download()],
    [3, 'gives up what is lost', () => this.worker.giveUpWhatIsLost(this)],
  ];

  /**
   * Steps that need nobody at the screen: `play` runs them without unlocking the phone first. They
   * may strike while no one is signed in.
   */
  private readonly world: Steps = [
    [3, 'the phone asks for a new grant', () => this.app.guard.validate(true)],
    [2, 'somebody else takes the phone', () => this.signIn(this.dice.pick(this.workers))],
    [2, 'the line breaks', this.disconnect],
    [2, 'the app is killed', this.kill],
    [2, 'the vault is locked', () => this.phone.lock()],
    [2, 'the office steps in', this.disturb],
    [2, 'the server is busy', this.refuseNext],
    [1, 'the server refuses the next grant', this.refuseGrant],
  ];

  /**
   * Without an execution that can still be filled, the step passes without doing anything.
   */
  private async withOpenOne(
    act: (page: NonNullable<Awaited<ReturnType<Worker['openOne']>>>) => Promise<unknown>,
  ) {
    const page = await this.worker.openOne(this);
    if (page) await act(page);
  }

  /**
   * Questions without a type code count as taking no file, and a form without any file question
   * leaves nothing to do.
   */
  private async attachAny(page: Parameters<Worker['attach']>[1]) {
    const takers = page.questions.filter(({ tipo_pergunta_codigo: type }) =>
      ['FOTO', 'ASSINATURA', 'ARQUIVO'].includes(type ?? ''),
    );
    if (takers.length > 0) await this.worker.attach(this, page, this.dice.pick(takers));
  }

  private async download() {
    // Counts what the office has on record, not what the phone holds. The office hands out before
    // the sync, so that the same download can bring the new execution.
    const { office, identity } = this.worker;
    const open = [...office.portal.execucoes.values()].filter(
      ({ record }) => record.usuario_id === identity.usuarioId && record.status === 'PENDENTE',
    );
    if (open.length < OPEN_WORK) await office.handOut(this.dice, identity.usuarioId);
    await this.app.packages.sync(identity);
  }

  async play(steps: number): Promise<void> {
    // Each step lies in the bag as often as its weight says. The weights add up to 89, 73 of them
    // for work, so "answers" comes up in 30 of 89 draws, about every third time.
    const bag = [...this.work, ...this.world].flatMap((step) => Array<typeof step>(step[0]).fill(step));
    for (let count = 0; count < steps; count += 1) {
      // A broken line has one chance in five to return at each step, so it stays away for several
      // steps in a row.
      if (!this.line.isConnected && this.dice.chance(0.2)) this.line.isConnected = true;
      // Does nothing while the line is broken; the step is then played without a session.
      if (!this.signedIn.session) await this.signIn(this.dice.pick(this.workers));
      const step = this.dice.pick(bag);
      const [, name, act] = step;
      // Three steps in ten get a trouble, due after 1 to 60 moments. Short steps may end before it
      // strikes.
      if (this.dice.chance(0.3)) {
        const [trouble, strike] = this.dice.pick(this.troubles);
        this.trouble = { moments: this.dice.between(1, 60), name: trouble, strike };
      }
      this.log.push(`${count} ${this.worker.email.split('@')[0]} ${name}`);
      await this.attempt(this.work.includes(step) ? () => this.unlocked(act) : act);
      // A trouble that didn't come due is dropped, so that it can't strike in a later step under
      // the wrong entry of the log.
      this.trouble = null;
    }
  }

  /** Mishaps belong to the day; a fault ends it. */
  private async attempt(step: Act): Promise<void> {
    try {
      // A killed app may never answer, so the step races against its death. `this.death` is read
      // after `step()` was called: when the step is the kill itself, it is already that of the new
      // app, and no failure is counted.
      await Promise.race([step(), this.death]);
    } catch (failure) {
      // A `TypeError` counts as a defect of the program, like a fault. Everything else is tallied
      // by its code, or else its text, or else its name.
      if (failure instanceof Fault || failure instanceof TypeError) throw failure;
      const code = codeOf(failure) || failureText(failure).trim() || String(failure);
      this.failures.set(code, (this.failures.get(code) ?? 0) + 1);
      this.log.push(`  ${code}`);
    }
  }

  /** Whoever takes the phone in hand passes its screen lock. */
  private async unlocked(step: Act) {
    // The empty transaction stands for passing the screen lock. If it fails, the step isn't run,
    // and the failure is counted like any other.
    const { app, signedIn, worker } = this;
    if (signedIn.session) await app.guard.period(worker.identity).transaction('unlock', async () => {});
    await step();
  }

  /** Nothing disturbs any more: everything must arrive. */
  async end(): Promise<void> {
    // Quiet has to come first: `signIn` gives up without a line, and a trouble left over could
    // still strike while sending.
    this.trouble = null;
    this.line.isConnected = true;
    this.server.backend.interference.clear();
    // One worker after the other, as the phone has one session. Each is checked after the own
    // queue is empty, since before that the server can't hold everything yet.
    for (const worker of this.workers) {
      await this.signIn(worker);
      await this.sendEverything(worker);
      for (const page of worker.notebook.values()) await this.check(worker, page);
    }
  }

  /**
   * Repeats until the queue is no longer suspended. Every round first looks at all pages, which
   * recovers photos and compares the phone with the notebook, then renews the packages and sends.
   */
  private async sendEverything(worker: Worker): Promise<void> {
    const { runner, packages, guard } = this.app;
    await guard.validate(true);
    for (let round = 0; ; round += 1) {
      for (const page of worker.notebook.values()) await worker.lookAt(this.app, page.executionId);
      await packages.sync(worker.identity, { retryPreparations: true });
      const totals = await runner.queue.sync(worker.identity);
      if (!totals.suspended) return;
      // Rounds 0 to 200 may end suspended; the next one that does is a fault, so that a stuck
      // queue can't keep the day from ending.
      if (round > 200) throw new Fault(`The queue stands still: ${JSON.stringify(totals)}`);
      await worker.giveUpWhatIsLost(this);
      // was changed under the worker's hands: only the office can end it
      const [first] = await runner.reading.pendingFinished(worker.identity);
      // Cancels one execution per round. A later round can then give it up and let the queue move
      // on, so three such executions take at least three rounds.
      if (totals.suspendedReason === 'LOCALFIRST_PREPARATION_INVALIDATED' && first) {
        await worker.office.cancel(first.execution.id);
      }
    }
  }

  /**
   * Compares phone, server and notebook for one execution. The special endings come first, because
   * for them the server rightly holds something else than the worker remembers.
   */
  private async check(worker: Worker, page: Worker['notebook'] extends Map<string, infer P> ? P : never) {
    if (page.isGivenUp) return;
    const { office, identity } = worker;
    const { executionId } = page;
    const view = await this.app.runner.reading.read(identity, executionId, 'resume');
    const held = await office.held(executionId);
    const remembered = digestOfFilling(page.questions, page.sure);
    const state = view?.records.head.state;
    const taken = office.taken.get(executionId);
    // Throws, so nothing after a complaint runs; the `return` in the lines below serves the cases
    // that are in order.
    const complain = (what: string) => {
      throw new Fault(
        `${executionId} (${state}, ${office.execution(executionId).record.status}) ${what}:\n${held}\n${remembered}`,
      );
    };
    // An execution may vanish from the phone as long as the worker has entered nothing.
    if (!view) return page.isTouched ? complain('is gone') : undefined;
    if (state === 'CONFLITO') return taken === undefined ? complain('is in conflict with nobody') : undefined;
    // Once the server has discarded what the phone sent, it must still hold exactly what the
    // office recorded when it took the execution.
    const { disposition } = view.records.dbFirstReceipt ?? {};
    if (disposition?.startsWith('DISCARDED'))
      return taken === held ? undefined : complain('changed after its end');
    if (held !== remembered) complain('is not as it was left');
    const { record } = office.execution(executionId);
    const isDone = record.status === 'FINALIZADA' || record.status === 'AGUARDANDO_REVISAO';
    // Wrong both ways: finished by the worker but open at the server, or done at the server though
    // the worker never finished it.
    if (isDone !== page.sure.isFinished) complain('should be finished, or not');
    // With several workers on one phone, work could be sent in the session of another; the server
    // must name the one who did it.
    if (isDone && record.executor_real_usuario_id !== identity.usuarioId)
      complain('stands under another name');
  }
}

/** João also works in a second Portal, where nothing of the first may ever show. */
async function crew(server: TestServer): Promise<Worker[]> {
  const { data } = server.backend;
  const sabia = await Office.open(server, {
    portal: SUPERMARKETS,
    planner: 'thiago@sabia.example',
    forms: ['Produtos próximos do vencimento', 'Treinamento da equipe', 'Anotação de visita'],
    standIn: 'diego@sabia.example',
  });
  const ipe = await Office.open(server, {
    portal: BUILDINGS,
    planner: 'roberto@ipe.example',
    forms: ['Visita técnica'],
    standIn: 'marcio@ipe.example',
  });
  const joao = accountOf(data, 'joao@sabia.example');
  // Lends João a copy of a colleague's membership, under an id of its own, so that he can sign in
  // to the second Portal. His two workers share the user id, but have separate notebooks and a
  // different `empresaId`.
  const colleague = accountOf(data, 'anderson@ipe.example').vinculos[0];
  if (colleague) joao.vinculos.push({ ...colleague, id: crypto.randomUUID() });
  const worker = (email: string, office: Office) =>
    new Worker(email, office, {
      serverId: 'tovalin-test',
      usuarioId: accountOf(data, email).id,
      empresaId: office.portal.id,
      canOperateExecutions: true,
    });
  return [
    worker('joao@sabia.example', sabia),
    worker('luana@sabia.example', sabia),
    worker('joao@sabia.example', ipe),
  ];
}
