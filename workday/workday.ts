/**
 * Simulates a random day: workers share one phone, on which they fill and finish executions, now and then in a browser.
 * At any moment, the connection may fail, the app may be killed, the vault may close, or a planner may change an
 * execution.
 */
import { isMediaQuestion } from '../src/form/questionTypes';
import { SampleRandom } from '../standins/backend/sample/random';
import { startTestServer, type TestServer } from '../standins/backend/testing/testServer';
import { assertExpectedCode, expectedFailureCode } from './expectedFailures';
import { createWorkers } from './people/createWorkers';
import type { NotebookPage } from './people/notebook';
import type { Worker } from './people/worker';
import { SharedPhone } from './phone/sharedPhone';
import { SimulatedClock } from './simulatedClock';
import { verifyEndOfDay } from './verifyEndOfDay';

/**
 * The weight is relative to the other events of the same list, and the name goes into the event
 * log.
 */
type RandomEvent = [weight: number, name: string, happen: () => unknown];

/** Number of open executions per worker. */
const OPEN_EXECUTIONS = 6;

/**
 * Each step picks one event, runs it on the phone and logs it. While it runs, the phone reports
 * its calls to onCall, which may let a second event strike in the middle. Expected failures are
 * logged and the day goes on; others end it.
 */
export class Workday {
  /** Everything that happened, to find the cause of a failure. */
  readonly eventLog: string[] = [];
  private readonly phone: SharedPhone;
  private worker: Worker;
  /** Event that interrupts the worker after so many more calls. */
  private nextInterruption: { callsLeft: number; event: RandomEvent } | null = null;
  /** Unexpected failure of an action that ran in the background. */
  private backgroundFailure: unknown;

  /**
   * Private, as the server and the workers must be awaited first, which start does.
   */
  private constructor(
    private readonly random: SampleRandom,
    private readonly server: TestServer,
    clock: SimulatedClock,
    private readonly workers: Worker[],
  ) {
    // Lets the calls of the phone count down to the next interruption.
    this.phone = new SharedPhone(server, clock, (name) => this.onCall(name));
    this.worker = random.pick(workers);
  }

  static async start(seed: string): Promise<Workday> {
    const random = new SampleRandom(seed);
    // The clock has its own random numbers, so the number of delays doesn't change which events
    // are picked for the same seed.
    const clock = new SimulatedClock(new SampleRandom(`the clock on ${seed}`));
    // The workers get the delayed server too, so requests made through it also take simulated
    // time.
    const server = clock.withLatency(await startTestServer({ isSparing: true }));
    return new Workday(random, server, clock, await createWorkers(server, random));
  }

  /** What a worker does on the phone. */
  private readonly work: RandomEvent[] = [
    [30, 'answers', () => this.withOpenExecution((page) => this.worker.answer(this.phone, page))],
    [6, 'attaches something', () => this.withOpenExecution((page) => this.attachRandomMedia(page))],
    [3, 'takes photos and removes one', () => this.withOpenExecution((page) => this.attachAndRemove(page))],
    [
      3,
      'remarks something',
      () => this.withOpenExecution((page) => this.worker.saveFinalObservation(this.phone, page)),
    ],
    [3, 'does several things at once', () => this.withOpenExecution((page) => this.saveConcurrently(page))],
    [10, 'finishes', () => this.withOpenExecution((page) => this.worker.finish(this.phone, page))],
    [5, 'sends', () => this.send()],
    [5, 'sends and goes on', () => this.runInBackground(() => this.send())],
    [5, 'downloads', () => this.download()],
    [3, 'downloads and goes on', () => this.runInBackground(() => this.download())],
    [3, 'looks through the lists', () => this.worker.readAllLists(this.phone)],
    [3, 'asks what has become of what is lost', () => this.recheckConflicts()],
    [3, 'gives up what is lost', () => this.worker.discardEndedExecutions(this.phone)],
  ];

  /** Events that may also interrupt an action of the worker. */
  private readonly interruptions: RandomEvent[] = [
    [4, 'the line breaks', () => this.disconnect()],
    [4, 'the app is killed', () => this.phone.killApp()],
    [2, 'the vault is locked', () => this.phone.native.lockVault()],
    [2, 'the worker signs out', () => this.phone.signOut()],
    [2, 'the office steps in', () => this.changeAsPlanner()],
    [2, 'the worker goes on at a desk', () => this.workInBrowser()],
  ];

  /**
   * Must stay below the interruptions, as fields are initialised in order and this list copies
   * them.
   */
  private readonly outsideEvents: RandomEvent[] = [
    ...this.interruptions,
    [3, 'the phone asks for a new grant', () => this.phone.app.guard.validate(true)],
    [3, 'somebody else takes the phone', () => this.signInRandomWorker()],
    [3, 'the server is busy', () => this.refuseNextRequest()],
    [1, 'the server withdraws the grant', () => this.refuseNextGrant()],
  ];

  async playSteps(steps: number): Promise<void> {
    for (let step = 1; step <= steps; step += 1) {
      // A broken line thus lasts for some steps: with a chance of one in five, for about five on
      // average, unless a sign-in reconnects the phone earlier.
      if (this.random.chance(0.2)) this.phone.connection.isConnected = true;
      // A sign-in may fail in an expected way, so this repeats until somebody is in. The events
      // below need a session.
      while (!this.phone.isSignedIn) await this.runLogged(() => this.signInRandomWorker());
      const isWork = this.random.chance(0.85);
      const event = this.pickWeighted(isWork ? this.work : this.outsideEvents);
      const callsLeft = this.random.between(1, 80);
      // Replaces what the last step has left, so an interruption whose calls never came is
      // dropped.
      this.nextInterruption = this.random.chance(0.3)
        ? { callsLeft, event: this.pickWeighted(this.interruptions) }
        : null;
      // Logged before it runs, so that the failures and interruptions of the step appear below it.
      this.eventLog.push(`${step}. ${this.worker.email}: ${event[1]}`);
      await this.runLogged(async () => {
        // An earlier event may have locked the vault. Outside events go without this, so they can
        // also meet a locked one.
        if (isWork) await this.unlock();
        await event[2]();
      });
      // An action in the background may outlast its step, so its failure can surface here some
      // steps later.
      if (this.backgroundFailure) throw this.backgroundFailure;
    }
  }

  /** Fails unless the server holds what the workers have entered. */
  async finishAndVerify(): Promise<void> {
    // Nothing may interrupt the final checks, and no refusal that is still planned may hit them.
    this.nextInterruption = null;
    this.server.backend.interference.clear();
    await verifyEndOfDay(this.phone, this.workers);
  }

  private pickWeighted(events: RandomEvent[]): RandomEvent {
    // Repeats each event as often as its weight says and picks from the result. The weights of the
    // worker's actions add up to 82, so 'answers' fills 30 of 82 places. Weights must be whole
    // numbers.
    return this.random.pick(events.flatMap((event) => Array<RandomEvent>(event[0]).fill(event)));
  }

  /**
   * An expected failure becomes an indented line in the log. What expectedFailureCode throws
   * itself leaves this method and ends the day.
   */
  private async runLogged(act: () => unknown): Promise<void> {
    try {
      await this.phone.runInApp(act);
    } catch (failure) {
      this.eventLog.push(`   ${expectedFailureCode(failure)}`);
    }
  }

  /**
   * Returns at once, so the next step overlaps with this action. Without the catch, a failure
   * would be an unhandled rejection; only the first is kept, as later ones may just follow from
   * it.
   */
  private runInBackground(act: () => unknown): void {
    this.runLogged(act).catch((fault) => {
      this.backgroundFailure ??= fault;
    });
  }

  /**
   * Counts down on each call: with callsLeft at 3, the first two calls pass and the third one
   * strikes.
   */
  private async onCall(name: string): Promise<void> {
    if (!this.nextInterruption) return;
    this.nextInterruption.callsLeft -= 1;
    if (this.nextInterruption.callsLeft > 0) return;
    const [, trouble, strike] = this.nextInterruption.event;
    // Cleared before the strike, as the event may call the phone itself and would otherwise set
    // itself off again.
    this.nextInterruption = null;
    this.eventLog.push(`   ${name}: ${trouble}`);
    await strike();
  }

  /**
   * The transaction does nothing; it is there to go through the worker's vault session before the
   * real work.
   */
  private unlock(): Promise<void> {
    return this.phone.app.guard.vaultSession(this.worker.identity).transaction('confirmed', async () => {});
  }

  private async withOpenExecution(act: (page: NotebookPage) => Promise<void>): Promise<void> {
    const page = await this.worker.openRandomExecution(this.phone);
    // Without an execution to open, the action does nothing, and the step still counts.
    if (page) await act(page);
  }

  /** Attaches two things to one question: a second photo joins the first, a second signature replaces it. */
  private async attachRandomMedia(page: NotebookPage): Promise<void> {
    const questions = page.questions.filter(isMediaQuestion);
    if (questions.length === 0) return;
    const question = this.random.pick(questions);
    for (let count = 0; count < 2; count += 1) await this.worker.attachMedia(this.phone, page, question);
  }

  private async attachAndRemove(page: NotebookPage): Promise<void> {
    await this.attachRandomMedia(page);
    await this.worker.removeMedia(this.phone, page);
  }

  /** Saves a photo, an answer and a final observation while the execution is being finished. */
  private async saveConcurrently(page: NotebookPage): Promise<void> {
    // Keeps the worker who started, as somebody else may sign in while these actions run.
    const { worker, phone, random } = this;
    const [question] = random.shuffled(page.questions.filter((each) => !isMediaQuestion(each)));
    // All of these start here, before any is awaited, so their calls interleave. A missing
    // question or a skipped finish leaves a plain value, which allSettled treats as fulfilled.
    const acts = [
      this.attachRandomMedia(page),
      worker.saveFinalObservation(phone, page),
      question && worker.answer(phone, page, question),
      random.chance(0.5) && worker.finish(phone, page),
    ];
    // Waits for all of them even if one fails, so none is still running when the step ends.
    for (const act of await Promise.allSettled(acts)) {
      if (act.status === 'rejected') this.eventLog.push(`   ${expectedFailureCode(act.reason)}`);
    }
  }

  private async send(): Promise<void> {
    // Keeps the worker whose queue this is, as this.worker may change during the sync.
    const { worker } = this;
    const { suspendedReason } = await this.phone.app.runner.queue.sync(worker.identity);
    if (!suspendedReason) return;
    this.eventLog.push(`   ${assertExpectedCode(suspendedReason)}`);
    // In the other half of the cases, the queue stays blocked, and the following steps have to
    // cope with it.
    if (this.random.chance(0.5)) await worker.unblockQueue(this.phone, suspendedReason);
  }

  private async download(): Promise<void> {
    const { planner, identity } = this.worker;
    // Tops up the open executions first, so that the workers don't run out of them.
    await planner.ensureOpenExecutions(identity.usuarioId, OPEN_EXECUTIONS);
    await this.phone.app.packages.sync(identity);
  }

  /** Checks conflicts with the server, as the send queue does. */
  private async recheckConflicts(): Promise<void> {
    const { packages } = this.phone.app;
    await packages.reconcileRemovedConflictsOnline(this.worker.identity, undefined, { force: true });
  }

  private disconnect(): void {
    this.phone.connection.isConnected = false;
  }

  /** Reconnects first, as nobody can sign in offline. */
  private async signInRandomWorker(): Promise<void> {
    this.phone.connection.isConnected = true;
    const next = this.random.pick(this.workers);
    await this.phone.signIn(next.email, next.planner.portal.nome);
    // Set only after the sign-in has succeeded; if it fails, the previous worker remains the
    // current one.
    this.worker = next;
  }

  private async changeAsPlanner(): Promise<void> {
    const { planner, notebook } = this.worker;
    // A map keeps the order of insertion, so these are the keys of the last 12 pages added to the
    // notebook.
    const ids = [...notebook.keys()].slice(-2 * OPEN_EXECUTIONS);
    // Changes a random execution only if there was none to give back.
    this.eventLog.push(
      `   the office ${(await planner.giveBackExecution(ids)) ?? (await planner.changeRandomExecution(ids))}`,
    );
  }

  /** Chooses an execution that may be half filled on the phone, or finished and not sent. */
  private async workInBrowser(): Promise<void> {
    const { planner, identity, browser } = this.worker;
    const ids = planner.listOpenExecutions(identity.usuarioId);
    if (ids.length === 0) return;
    const id = this.random.pick(ids);
    // Logged before the request, so a refusal appears below the attempt. The browser works on the
    // server directly, and the phone learns of it later.
    const [name, act] = this.random.pick([
      ['starts', () => browser.start(id)],
      ['answers', () => browser.answer(id)],
      ['finishes', () => browser.finish(id)],
    ] as const);
    this.eventLog.push(`   there, ${this.worker.email} ${name} ${id}`);
    await act();
  }

  private refuseNextRequest(): void {
    const request = this.random.pick([
      'POST /execucoes/*/sincronizacao-local/db-first',
      'PUT /execucoes/*/midias-offline/sessoes/*/chunks',
      'POST /execucoes/minha-rotina/pacote',
    ] as const);
    // The answer is drawn separately from the request, so each of the three requests can meet each
    // of the three errors.
    const [status, code] = this.random.pick([
      [503, 'UNAVAILABLE'],
      [429, 'TOO_MANY_REQUESTS'],
      [412, 'OFFLINE_GRANT_INVALID'],
    ] as const);
    this.server.backend.interference.refuse(request, status, code);
  }

  private refuseNextGrant(): void {
    const request = 'POST /auth/offline-authorization/challenge';
    // Only plans the refusal: it takes effect when the phone next asks for a challenge, unless the
    // end of the day clears it.
    this.server.backend.interference.refuse(request, 403, 'OFFLINE_AUTHORIZATION_DENIED');
  }
}
