/** An in-memory phone that several workers share. Its app can be killed and restarted, and users sign in and out. */
import type { SessionRecord } from '../../src/client/records/account';
import type { TestServer } from '../../standins/backend/testing/testServer';
import { AppKilled, UnexpectedFailure } from '../expectedFailures';
import type { SimulatedClock } from '../simulatedClock';
import { type App, type SignInState, startApp } from './app';
import { FieldPhone } from './fieldPhone';
import { RetryVerifier } from './retryVerifier';
import { UnreliableConnection } from './unreliableConnection';

export class SharedPhone {
  native: FieldPhone;
  app!: App;
  connection!: UnreliableConnection;
  readonly retryVerifier = new RetryVerifier();
  private readonly signedIn: SignInState = { session: null, number: 0 };
  /** The last session that the server opened; the phone may have signed out since. */
  private lastSession: SessionRecord | null = null;
  private whenKilled!: Promise<never>;
  private rejectPending!: () => void;

  constructor(
    private readonly server: TestServer,
    private readonly clock: SimulatedClock,
    /** Called before and after each shell call and request of the app; may change anything meanwhile. */
    private readonly onCall: (name: string) => Promise<void>,
  ) {
    this.native = FieldPhone.create(server);
    this.launchApp(true);
  }

  private launchApp(isConnected: boolean): void {
    let isAlive = true;
    this.whenKilled = new Promise((_, reject) => {
      this.rejectPending = () => {
        isAlive = false;
        reject(new AppKilled());
      };
    });
    this.whenKilled.catch(() => {});
    const onCall = async (name: string) => {
      await this.onCall(name);
      if (!isAlive) await new Promise(() => {});
    };
    this.connection = new UnreliableConnection(this.server, onCall, this.retryVerifier);
    this.connection.isConnected = isConnected;
    const call = async (name: string) => {
      await this.clock.delayShellCall();
      await this.onCall(name);
    };
    this.native.beforeOperation = (operation) => call(`before ${operation}`);
    this.native.beforeResult = (operation) => call(`after ${operation}`);
    this.app = startApp(this.native, this.connection, this.signedIn);
  }

  killApp(): void {
    const { rejectPending, connection } = this;
    this.native = this.native.killAndReopen();
    this.launchApp(connection.isConnected);
    rejectPending();
  }

  /** Rejects if the app is killed or hangs. */
  async runInApp(act: () => unknown): Promise<void> {
    const hangs = this.clock.waitUntilIdle().then(() => {
      throw new UnexpectedFailure('The app hangs.');
    });
    hangs.catch(() => {});
    await Promise.race([act(), this.whenKilled, hangs]);
  }

  get isSignedIn(): boolean {
    return this.signedIn.session !== null;
  }

  /** Never resolves if the app is killed before the server responds. */
  async signIn(email: string, portal: string): Promise<void> {
    const { app } = this;
    const session = await this.server.signIn(email, portal);
    const isSameApp = app === this.app;
    // ends a session that is no longer used, as each user may only have a few
    const surplus = isSameApp ? this.lastSession : session;
    if (surplus) {
      void this.server.call('POST /auth/logout', { body: { refresh_token: surplus.refresh_token } });
    }
    if (!isSameApp) return new Promise(() => {});
    this.lastSession = session;
    this.changeSession(session);
  }

  signOut(): void {
    this.changeSession(null);
  }

  /** Tells the vault about the change, as the program's session store does. */
  private changeSession(session: SessionRecord | null): void {
    const previous = this.signedIn.session?.user.id;
    this.signedIn.session = session;
    this.signedIn.number += 1;
    const { guard, revocations } = this.app;
    guard.contextChanged(() => revocations.applyPendingRevocations());
    if (previous && previous !== session?.user.id) {
      revocations.add({ serverId: 'tovalin-test', usuarioId: previous });
    }
  }
}
