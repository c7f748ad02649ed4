/**
 * Simulates a random day: workers share one phone, on which they fill and finish executions, now and then in a browser.
 * At any moment, the connection may fail, the app may be killed, the vault may close, or a planner may change an
 * execution.
 */
import { isMediaQuestion } from '../src/form/questionTypes';
import { SampleRandom } from '../standins/backend/sample/random';
import { startTestServer, type TestServer } from '../standins/backend/testing/testServer';
import { DayClock } from './dayClock';
import { closeTheDay } from './evening';
import { mishapIn, mishapNamed } from './mishaps';
import { meetCrew } from './people/crew';
import type { Page } from './people/notebook';
import type { Worker } from './people/worker';
import { PhoneInUse } from './phone/phoneInUse';

type Event = [weight: number, name: string, happen: () => unknown];

/** Number of open executions per worker. */
const OPEN_WORK = 6;

export class Workday {
  /** Everything that happened, to find the cause of a failure. */
  readonly diary: string[] = [];
  private readonly phone: PhoneInUse;
  private worker: Worker;
  /** Event that interrupts the worker after so many more calls. */
  private trouble: { moments: number; event: Event } | null = null;
  /** Unexpected failure of an action that ran in the background. */
  private fault: unknown;

  private constructor(
    private readonly dice: SampleRandom,
    private readonly server: TestServer,
    clock: DayClock,
    private readonly workers: Worker[],
  ) {
    this.phone = new PhoneInUse(server, clock, (name) => this.moment(name));
    this.worker = dice.pick(workers);
  }

  static async begin(seed: string): Promise<Workday> {
    const dice = new SampleRandom(seed);
    const clock = new DayClock(new SampleRandom(`the clock on ${seed}`));
    const server = clock.atDistance(await startTestServer({ isSparing: true }));
    return new Workday(dice, server, clock, await meetCrew(server, dice));
  }

  /** What a worker does on the phone. */
  private readonly work: Event[] = [
    [30, 'answers', () => this.fill((page) => this.worker.answer(this.phone, page))],
    [6, 'attaches something', () => this.fill((page) => this.attach(page))],
    [3, 'removes a photo', () => this.fill((page) => this.worker.removeMedia(this.phone, page))],
    [3, 'remarks something', () => this.fill((page) => this.worker.remark(this.phone, page))],
    [3, 'does several things at once', () => this.fill((page) => this.hurry(page))],
    [10, 'finishes', () => this.fill((page) => this.worker.finish(this.phone, page))],
    [5, 'sends', () => this.send()],
    [5, 'sends and goes on', () => this.beside(() => this.send())],
    [5, 'downloads', () => this.download()],
    [3, 'downloads and goes on', () => this.beside(() => this.download())],
    [3, 'looks through the lists', () => this.worker.lookThroughLists(this.phone)],
    [3, 'asks what has become of what is lost', () => this.ask()],
    [3, 'gives up what is lost', () => this.worker.giveUpWhatIsLost(this.phone)],
  ];

  /** Events that may also interrupt an action of the worker. */
  private readonly troubles: Event[] = [
    [4, 'the line breaks', () => this.disconnect()],
    [4, 'the app is killed', () => this.phone.kill()],
    [2, 'the vault is locked', () => this.phone.native.lockVault()],
    [2, 'the worker signs out', () => this.phone.signOut()],
    [2, 'the office steps in', () => this.meddle()],
    [2, 'the worker goes on at a desk', () => this.sitDown()],
  ];

  private readonly outsideEvents: Event[] = [
    ...this.troubles,
    [3, 'the phone asks for a new grant', () => this.phone.app.guard.validate(true)],
    [3, 'somebody else takes the phone', () => this.handOver()],
    [3, 'the server is busy', () => this.refuseOne()],
    [1, 'the server withdraws the grant', () => this.refuseGrant()],
  ];

  async play(steps: number): Promise<void> {
    for (let step = 1; step <= steps; step += 1) {
      if (this.dice.chance(0.2)) this.phone.line.isConnected = true;
      while (!this.phone.isInUse) await this.live(() => this.handOver());
      const isWork = this.dice.chance(0.85);
      const event = this.anyOf(isWork ? this.work : this.outsideEvents);
      const moments = this.dice.between(1, 80);
      this.trouble = this.dice.chance(0.3) ? { moments, event: this.anyOf(this.troubles) } : null;
      this.diary.push(`${step}. ${this.worker.email}: ${event[1]}`);
      await this.live(async () => {
        if (isWork) await this.unlock();
        await event[2]();
      });
      if (this.fault) throw this.fault;
    }
  }

  /** Fails unless the server holds what the workers have entered. */
  async end(): Promise<void> {
    this.trouble = null;
    this.server.backend.interference.clear();
    await closeTheDay(this.phone, this.workers);
  }

  private anyOf(events: Event[]): Event {
    return this.dice.pick(events.flatMap((event) => Array<Event>(event[0]).fill(event)));
  }

  private async live(act: () => unknown): Promise<void> {
    try {
      await this.phone.during(act);
    } catch (failure) {
      this.diary.push(`   ${mishapIn(failure)}`);
    }
  }

  private beside(act: () => unknown): void {
    this.live(act).catch((fault) => {
      this.fault ??= fault;
    });
  }

  private async moment(name: string): Promise<void> {
    if (!this.trouble) return;
    this.trouble.moments -= 1;
    if (this.trouble.moments > 0) return;
    const [, trouble, strike] = this.trouble.event;
    this.trouble = null;
    this.diary.push(`   ${name}: ${trouble}`);
    await strike();
  }

  private unlock(): Promise<void> {
    return this.phone.app.guard.vaultSession(this.worker.identity).transaction('confirmed', async () => {});
  }

  private async fill(act: (page: Page) => Promise<void>): Promise<void> {
    const page = await this.worker.openOne(this.phone);
    if (page) await act(page);
  }

  private async attach(page: Page): Promise<void> {
    const questions = page.questions.filter(isMediaQuestion);
    if (questions.length > 0) await this.worker.attach(this.phone, page, this.dice.pick(questions));
  }

  /** Saves a photo, an answer and a final observation while the execution is being finished. */
  private async hurry(page: Page): Promise<void> {
    const { worker, phone, dice } = this;
    const [question] = dice.shuffled(page.questions.filter((each) => !isMediaQuestion(each)));
    const acts = [
      this.attach(page),
      worker.remark(phone, page),
      question && worker.answer(phone, page, question),
      dice.chance(0.5) && worker.finish(phone, page),
    ];
    for (const act of await Promise.allSettled(acts)) {
      if (act.status === 'rejected') this.diary.push(`   ${mishapIn(act.reason)}`);
    }
  }

  private async send(): Promise<void> {
    const { worker } = this;
    const { suspendedReason } = await this.phone.app.runner.queue.sync(worker.identity);
    if (!suspendedReason) return;
    this.diary.push(`   ${mishapNamed(suspendedReason)}`);
    if (this.dice.chance(0.5)) await worker.clearTheWay(this.phone, suspendedReason);
  }

  private async download(): Promise<void> {
    const { office, identity } = this.worker;
    await office.handOut(identity.usuarioId, OPEN_WORK);
    await this.phone.app.packages.sync(identity);
  }

  /** Checks conflicts with the server, as the send queue does. */
  private async ask(): Promise<void> {
    const { packages } = this.phone.app;
    await packages.reconcileRemovedConflictsOnline(this.worker.identity, undefined, { force: true });
  }

  private disconnect(): void {
    this.phone.line.isConnected = false;
  }

  /** Reconnects first, as nobody can sign in offline. */
  private async handOver(): Promise<void> {
    this.phone.line.isConnected = true;
    const next = this.dice.pick(this.workers);
    await this.phone.signIn(next.email, next.office.portal.nome);
    this.worker = next;
  }

  private async meddle(): Promise<void> {
    const { office, notebook } = this.worker;
    const ids = [...notebook.keys()].slice(-2 * OPEN_WORK);
    this.diary.push(`   the office ${(await office.giveBack(ids)) ?? (await office.stepIn(ids))}`);
  }

  /** Chooses an execution that may be half filled on the phone, or finished and not sent. */
  private async sitDown(): Promise<void> {
    const { office, identity, desk } = this.worker;
    const ids = office.openWorkOf(identity.usuarioId);
    if (ids.length === 0) return;
    const id = this.dice.pick(ids);
    const [name, act] = this.dice.pick([
      ['starts', () => desk.start(id)],
      ['answers', () => desk.answer(id)],
      ['finishes', () => desk.finish(id)],
    ] as const);
    this.diary.push(`   there, ${this.worker.email} ${name} ${id}`);
    await act();
  }

  private refuseOne(): void {
    const request = this.dice.pick([
      'POST /execucoes/*/sincronizacao-local/db-first',
      'PUT /execucoes/*/midias-offline/sessoes/*/chunks',
      'POST /execucoes/minha-rotina/pacote',
    ] as const);
    const [status, code] = this.dice.pick([
      [503, 'UNAVAILABLE'],
      [429, 'TOO_MANY_REQUESTS'],
      [412, 'OFFLINE_GRANT_INVALID'],
    ] as const);
    this.server.backend.interference.refuse(request, status, code);
  }

  private refuseGrant(): void {
    const request = 'POST /auth/offline-authorization/challenge';
    this.server.backend.interference.refuse(request, 403, 'OFFLINE_AUTHORIZATION_DENIED');
  }
}
