/**
 * An in-memory phone that runs the whole program. `intercept` gets all requests and shell calls, and may refuse them.
 * The clock is simulated.
 */
import 'fake-indexeddb/auto';
import { createHash } from 'node:crypto';
import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import type { ServerEntry } from '../../src/boot/serverCatalogue';
import { KeyedQueue } from '../../src/client/keyedQueue';
import { stubBrowser } from '../../src/client/testBrowser';
import type { Connectivity } from '../../src/native/events';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { AppKilled, UnexpectedFailure } from '../expectedFailures';
import { FieldPhone } from './fieldPhone';
import { type BuildSwitches, type Program, startProgram } from './program';

/** `question` is a request such as `GET /execucoes/*`, or an operation of the shell; `ask` performs it. */
export type Intercept = (question: string, ask: () => Promise<unknown>) => Promise<unknown>;

type FakeTimers = NonNullable<Parameters<typeof vi.useFakeTimers>[0]>;
const TIMERS: FakeTimers['toFake'] = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'];
const CLOCKS: FakeTimers['toFake'] = ['Date', 'performance', ...TIMERS];

const CRYPTO_OPERATIONS = [
  'generateKey',
  'deriveKey',
  'importKey',
  'exportKey',
  'encrypt',
  'decrypt',
] as const;

const MINUTE = 60_000;
/** Turns of the event loop without activity after which the app counts as idle. */
const IDLE_TURNS = 60;

const neverSettles = () => new Promise<never>(() => {});

export class SimulatedPhone {
  app!: Program;
  isConnected = true;
  private native: FieldPhone;
  /** State of the app that was started last. */
  private life = { isOver: true, end: () => {} };
  private whenKilled!: Promise<never>;
  private revision = 0;
  /** Increases with each request and shell call. */
  private activityCount = 0;
  private pendingCount = 0;

  constructor(
    private readonly server: TestServer,
    private readonly intercept: Intercept,
    /** Build settings of the app from its next start on. */
    public switches: BuildSwitches = {},
  ) {
    vi.useFakeTimers({ toFake: CLOCKS });
    stubBrowser();
    vi.stubGlobal('indexedDB', new IDBFactory());
    vi.stubGlobal('BroadcastChannel', undefined);
    const { fetch: realFetch } = globalThis;
    vi.stubGlobal('fetch', (...[address, options]: Parameters<typeof fetch>) =>
      String(address).startsWith(server.url)
        ? realFetch(address, options)
        : this.send(new Request(address, options), realFetch),
    );
    const digest = async (_: string, bytes: Uint8Array) =>
      new Uint8Array(createHash('sha256').update(bytes).digest()).buffer;
    vi.spyOn(crypto.subtle, 'digest').mockImplementation(digest as never);
    for (const name of CRYPTO_OPERATIONS) {
      const work = crypto.subtle[name].bind(crypto.subtle) as (...values: unknown[]) => Promise<unknown>;
      const counted = (...values: unknown[]) => this.trackPending(work(...values));
      vi.spyOn(crypto.subtle, name).mockImplementation(counted as never);
    }
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    this.native = FieldPhone.create(server);
  }

  get isAppRunning(): boolean {
    return !this.life.isOver;
  }

  /** Throws if the app can't start. */
  async open(): Promise<void> {
    this.life.end();
    await this.waitUntilIdle();
    // discards the timers of the previous app
    vi.useFakeTimers({ now: Date.now(), toFake: CLOCKS });
    this.native = this.native.killAndReopen();
    vi.stubGlobal('window', new EventTarget());
    vi.stubGlobal('document', new EventTarget());
    vi.stubGlobal('navigator', { onLine: this.isConnected, locks: createLockManager() });
    const life = { isOver: false, end: () => {} };
    this.whenKilled = new Promise((_, reject) => {
      life.end = () => {
        life.isOver = true;
        reject(new AppKilled());
      };
    });
    this.whenKilled.catch(() => {});
    this.life = life;
    const start = () =>
      startProgram(
        (operation, call) => this.callShell(life, operation, call),
        (modules) => this.trackPending(modules),
        this.switches,
      );
    try {
      this.app = await this.runInApp(start);
    } catch (failure) {
      life.end();
      throw failure;
    }
  }

  /** Returns a promise that never settles, like everything that waits for the killed app. */
  killApp(): Promise<never> {
    this.life.end();
    return neverSettles();
  }

  /** Rejects if the app is killed first. Moves the clock forward while `act` waits for a timer. */
  async runInApp<Result>(act: () => Promise<Result>): Promise<Result> {
    let isOver = false;
    const outcome = Promise.race([act(), this.whenKilled]).finally(() => {
      isOver = true;
    });
    outcome.catch(() => {});
    await this.waitUntilIdle();
    for (let waited = 0; !isOver; waited += MINUTE / 2) {
      if (waited > 5 * MINUTE) throw new UnexpectedFailure('The app hangs.');
      vi.advanceTimersByTime(MINUTE / 2);
      await this.waitUntilIdle();
    }
    return outcome;
  }

  /** Lets time pass with the app in the background, where each timer runs a few times at most. */
  async passTimeInBackground(time: number): Promise<void> {
    this.dispatchConnectivity(false);
    vi.advanceTimersByTime(time);
    this.dispatchConnectivity(true);
    await this.waitUntilIdle();
  }

  async setConnected(isConnected: boolean): Promise<void> {
    this.isConnected = isConnected;
    Object.assign(navigator, { onLine: isConnected });
    this.dispatchConnectivity(true);
    window.dispatchEvent(new Event(isConnected ? 'online' : 'offline'));
    await this.waitUntilIdle();
  }

  /** Returns the photo's file name. */
  takePhoto(photo: Uint8Array<ArrayBuffer>): string {
    return this.native.takePhoto(photo);
  }

  private dispatchConnectivity(foreground: boolean): void {
    const detail = this.connectivity(foreground);
    window.dispatchEvent(new CustomEvent('tovalin-connectivity', { detail }));
  }

  private connectivity(foreground = true): Connectivity {
    this.revision += 1;
    return { revision: this.revision, connected: this.isConnected, foreground };
  }

  /** Waits until nothing happens any more: whatever still waits needs the clock to move, or waits for ever. */
  private async waitUntilIdle(): Promise<void> {
    let seen = this.activityCount;
    for (let turns = 0; turns < IDLE_TURNS; turns += 1) {
      await new Promise((resolve) => setImmediate(resolve));
      if (seen !== this.activityCount || this.pendingCount > 0) turns = 0;
      seen = this.activityCount;
    }
  }

  /** Counts work that takes real time as activity. */
  private async trackPending<Result>(task: Promise<Result>): Promise<Result> {
    this.pendingCount += 1;
    try {
      return await task;
    } finally {
      this.pendingCount -= 1;
    }
  }

  private async callShell(life: { isOver: boolean }, operation: string, call: unknown): Promise<unknown> {
    if (life.isOver) return neverSettles();
    this.activityCount += 1;
    const reply = await this.intercept(operation, async () => this.answerShellCall(operation, call));
    this.activityCount += 1;
    return life.isOver ? neverSettles() : reply;
  }

  private answerShellCall(operation: string, call: unknown): unknown {
    const { native } = this;
    if (operation in native)
      return (native[operation as keyof FieldPhone] as (call: unknown) => unknown)(call);
    const selected: ServerEntry = {
      id: 'tovalin-prod',
      name: 'Tovalin',
      webUrl: 'https://tovalin.example',
      apiUrl: 'https://api.tovalin.example',
      offlineAuthority: this.server.backend.authority,
    };
    const others: Partial<Record<string, unknown>> = {
      serverConfiguration: { appVersion: '1.0.0', servers: [selected], selected },
      serverSwitchGuardStatus: {},
      setServerPendingState: null,
      connectivityStatus: this.connectivity(),
    };
    if (operation in others) return others[operation];
    throw new UnexpectedFailure(`No phone of this day knows ${operation}.`);
  }

  private async send(request: Request, realFetch: typeof fetch): Promise<Response> {
    const { life } = this;
    if (life.isOver) return neverSettles();
    this.activityCount += 1;
    if (!this.isConnected) throw new TypeError('There is no connection.');
    const { method, headers, url } = request;
    const { pathname, search } = new URL(url);
    const question = `${method} ${pathname.replace(/[\da-f]{8}-[\da-f-]{27}/g, '*')}`;
    const ask = async () => {
      const body = method === 'GET' ? undefined : await request.arrayBuffer();
      const response = await realFetch(this.server.url + pathname + search, { method, headers, body });
      // reads the whole response, so that nothing still arrives when the clock moves
      const content = await response.arrayBuffer();
      return new Response(content.byteLength > 0 ? content : null, response);
    };
    const response = await this.trackPending(this.intercept(question, ask));
    return life.isOver ? neverSettles() : (response as Response);
  }
}

/** Returns unlocked Web Locks, as a page has them when it is loaded. */
function createLockManager() {
  const tasks = new KeyedQueue();
  type Work = (lock: object | null) => Promise<unknown>;
  return {
    request: (name: string, options: Work | { ifAvailable: true }, work = options as Work) =>
      options !== work && tasks.hasUnfinishedTask(name)
        ? work(null)
        : tasks.runAfterPreviousTasks(name, () => work({})),
  };
}
