/**
 * A phone in memory with the whole program on it, wired as it is for everybody: each start loads its modules anew. What
 * the program asks of its shell and of the server passes `meet`, which may refuse it. Time stands still unless the
 * phone rests.
 */
import 'fake-indexeddb/auto';
import { createHash } from 'node:crypto';
import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import type { RequestPattern } from '../../../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../../../standins/backend/testing/testServer';
import type { ServerEntry } from '../../../boot/serverCatalogue';
import { KeyedTasks } from '../../../client/keyedTasks';
import { stubBrowser } from '../../../client/testBrowser';
import type { Connectivity } from '../../../native/events';
import { Fault, Killed } from '../mishaps';
import { FieldPhone } from './fieldPhone';

const MINUTE = 60_000;
type FakeMethod = NonNullable<NonNullable<Parameters<typeof vi.useFakeTimers>[0]>['toFake']>[number];
const CLOCKS: FakeMethod[] = [
  'Date',
  'performance',
  'setTimeout',
  'clearTimeout',
  'setInterval',
  'clearInterval',
];

/** How often the event loop turns without anything new before nothing more is to be expected. */
const QUIET_TURNS = 60;

/** Whether a question of the program reaches whom it is meant for, and its answer the program. */
export type Meet = (question: string, ask: () => Promise<unknown>) => Promise<unknown>;

type Program = Awaited<ReturnType<typeof loadProgram>>;

export class Handset {
  app!: Program;
  readonly catalogue;
  private native: FieldPhone;
  isConnected = true;
  private revision = 0;
  /** Grows with each call and each request. */
  private moves = 0;
  private underWay = 0;
  private life = { isOver: true, end: () => {} };
  private death!: Promise<never>;

  constructor(
    private readonly server: TestServer,
    private readonly meet: Meet,
  ) {
    vi.useFakeTimers({ toFake: CLOCKS });
    stubBrowser();
    vi.stubGlobal('indexedDB', new IDBFactory());
    vi.stubGlobal('BroadcastChannel', undefined);
    const digest = async (_: string, bytes: Uint8Array) =>
      new Uint8Array(createHash('sha256').update(bytes).digest()).buffer;
    vi.spyOn(crypto.subtle, 'digest').mockImplementation(digest as never);
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const ownFetch = fetch;
    vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) =>
      String(request[0]).startsWith(server.url)
        ? ownFetch(...request)
        : this.send(new Request(...request), ownFetch),
    );
    this.native = FieldPhone.bought(server);
    const selected: ServerEntry = {
      id: 'tovalin-prod',
      name: 'Tovalin',
      webUrl: 'https://tovalin.example',
      apiUrl: 'https://api.tovalin.example',
      offlineAuthority: server.backend.authority,
    };
    this.catalogue = { appVersion: '1.0.0', servers: [selected], selected };
  }

  /** Fails when the app can't start: people close it, and try again later. */
  async open(): Promise<void> {
    if (!this.life.isOver) this.life.end();
    await this.quiet();
    // those of the app before run no more
    vi.useFakeTimers({ now: Date.now(), toFake: CLOCKS });
    this.native = this.native.killAndReopen();
    vi.stubGlobal('window', new EventTarget());
    vi.stubGlobal('document', new EventTarget());
    const life = { isOver: false, end: () => {} };
    this.death = new Promise((_, reject) => {
      life.end = () => {
        life.isOver = true;
        reject(new Killed());
      };
    });
    this.death.catch(() => {});
    this.life = life;
    vi.stubGlobal('navigator', { onLine: this.isConnected, locks: freshLocks() });
    await this.during(async () => {
      const callShell = (operation: string, call: unknown) => this.callShell(life, operation, call);
      this.app = await loadProgram(callShell, (modules) => this.busyWith(modules));
    }).catch((failure) => {
      life.end();
      throw failure;
    });
  }

  /** Ends the app; whoever waits for it waits for ever. */
  end(): Promise<never> {
    this.life.end();
    return new Promise(() => {});
  }

  get isOpen(): boolean {
    return !this.life.isOver;
  }

  /** Answers its name. */
  takePhoto(photo: Uint8Array<ArrayBuffer>): string {
    return this.native.takePhoto(photo);
  }

  /** Ends with the app, if that dies first. What waits for a clock gets its time. */
  async during<Result>(act: () => Promise<Result>): Promise<Result> {
    let isOver = false;
    const outcome = Promise.race([act(), this.death]).finally(() => {
      isOver = true;
    });
    outcome.catch(() => {});
    for (let minutes = 0; !isOver; minutes += 0.5) {
      await this.quiet();
      if (isOver) break;
      if (minutes > 5) throw new Fault('The app hangs.');
      vi.advanceTimersByTime(MINUTE / 2);
    }
    return outcome;
  }

  /** In a pocket, where timers run at most a few times. */
  async rest(time: number): Promise<void> {
    this.tellConnectivity(false);
    vi.advanceTimersByTime(time);
    this.tellConnectivity(true);
    await this.quiet();
  }

  async connect(isConnected: boolean): Promise<void> {
    this.isConnected = isConnected;
    Object.assign(navigator, { onLine: isConnected });
    this.tellConnectivity(true);
    window.dispatchEvent(new Event(isConnected ? 'online' : 'offline'));
    await this.quiet();
  }

  private tellConnectivity(foreground: boolean): void {
    const detail = this.connectivity(foreground);
    window.dispatchEvent(new CustomEvent('tovalin-connectivity', { detail }));
  }

  /** Until nothing moves any more: whoever still waits does so for a clock, or for ever. */
  private async quiet(): Promise<void> {
    let seen = this.moves;
    for (let turns = 0; turns < QUIET_TURNS; turns += 1) {
      await new Promise((resolve) => setImmediate(resolve));
      if (seen !== this.moves || this.underWay > 0) turns = 0;
      seen = this.moves;
    }
  }

  /** For what really takes time on this machine. */
  private async busyWith<Result>(task: Promise<Result>): Promise<Result> {
    this.underWay += 1;
    try {
      return await task;
    } finally {
      this.underWay -= 1;
    }
  }

  private connectivity(foreground = true): Connectivity {
    this.revision += 1;
    return { revision: this.revision, connected: this.isConnected, foreground };
  }

  private async callShell(life: { isOver: boolean }, operation: string, call: unknown): Promise<unknown> {
    const own: Record<string, () => unknown> = {
      serverConfiguration: () => this.catalogue,
      serverSwitchGuardStatus: () => ({}),
      setServerPendingState: () => {},
      connectivityStatus: () => this.connectivity(),
    };
    this.moves += 1;
    const answer = await this.meet(operation, async () => {
      if (life.isOver) return new Promise(() => {});
      const { native } = this;
      const work = own[operation] ?? (native[operation as keyof FieldPhone] as (call: unknown) => unknown);
      if (!work) throw new Fault(`No phone of this day knows ${operation}.`);
      return work.call(native, call);
    });
    this.moves += 1;
    return life.isOver ? new Promise(() => {}) : answer;
  }

  private async send(request: Request, ownFetch: typeof fetch): Promise<Response> {
    const { life } = this;
    const { pathname, search } = new URL(request.url);
    const line = `${request.method} ${pathname.replace(/[\da-f]{8}-[\da-f-]{27}/g, '*')}` as RequestPattern;
    this.moves += 1;
    if (!this.isConnected) throw new TypeError('There is no connection.');
    const { method, headers } = request;
    const body = method === 'GET' ? undefined : await request.arrayBuffer();
    const answer = await this.busyWith(
      this.meet(line, () => ownFetch(this.server.url + pathname + search, { method, headers, body })),
    );
    return life.isOver ? new Promise(() => {}) : (answer as Response);
  }
}

function freshLocks() {
  const tasks = new KeyedTasks();
  type Work = (lock: object | null) => Promise<unknown>;
  return {
    request: (name: string, options: Work | { ifAvailable: true }, work = options as Work) =>
      options !== work && tasks.isBusy(name) ? work(null) : tasks.run(name, () => work({})),
  };
}

type CallShell = (operation: string, call: unknown) => Promise<unknown>;
type Load = <Modules>(modules: Promise<Modules>) => Promise<Modules>;

/** As the entry does. */
async function loadProgram(callShell: CallShell, load: Load) {
  const plugin = new Proxy({}, { get: (_, name) => (call: unknown) => callShell(String(name), call) });
  vi.resetModules();
  vi.doMock('../../../native/bridge', () => ({
    nativePlatform: { isNativePlatform: () => true },
    registerNativePlugin: () => plugin,
  }));
  const { loadServerCatalogue } = await load(import('../../../boot/selectedServer'));
  const { TovalinOffline } = await load(import('../../../native/tovalinOffline'));
  await loadServerCatalogue(TovalinOffline);
  const stores = await load(import('../../offlineStores'));
  await load(stores.loadOfflineStores());
  const { startOfflineWork } = await load(import('../../startOfflineWork'));
  const evidence = await load(import('../../evidence/evidenceQueue'));
  const others = await load(
    Promise.all([
      import('../../waitingWork'),
      import('../../targets/mobileTargetsCatalog'),
      import('../../runnerReadiness/openFlow'),
      import('../../../client/apiClient'),
      import('../../../client/session/sessionStore'),
      import('../../evidence/evidenceContext'),
    ]),
  );
  const [sending, targets, opening, client, session, context] = others;
  client.ApiClient.interceptors.request.use((request) => {
    // browsers name the parts of a form by themselves
    if (request.data instanceof FormData) request.headers.setContentType(false);
    return request;
  });
  await startOfflineWork();
  evidence.startEvidenceQueue();
  return { stores, evidence, ...sending, ...targets, ...opening, ...client, ...session, ...context };
}
