/** An in-memory phone that several workers share. Its app can be killed and restarted, and users sign in and out. */
import type { SessionRecord } from '../../src/client/records/account';
import type { TestServer } from '../../standins/backend/testing/testServer';
import type { DayClock } from '../dayClock';
import { Fault, Killed } from '../mishaps';
import { type App, type SignedIn, startApp } from './app';
import { FieldPhone } from './fieldPhone';
import { Line } from './line';
import { Postmarks } from './postmarks';

export class PhoneInUse {
  native: FieldPhone;
  app!: App;
  line!: Line;
  readonly postmarks = new Postmarks();
  private readonly signedIn: SignedIn = { session: null, number: 0 };
  /** The last session that the server opened; the phone may have signed out since. */
  private lastSession: SessionRecord | null = null;
  private death!: Promise<never>;
  private die!: () => void;

  constructor(
    private readonly server: TestServer,
    private readonly clock: DayClock,
    /** Called before and after each shell call and request of the app; may change anything meanwhile. */
    private readonly moment: (name: string) => Promise<void>,
  ) {
    this.native = FieldPhone.bought(server);
    this.start(true);
  }

  private start(isConnected: boolean): void {
    let isAlive = true;
    this.death = new Promise((_, reject) => {
      this.die = () => {
        isAlive = false;
        reject(new Killed());
      };
    });
    this.death.catch(() => {});
    const moment = async (name: string) => {
      await this.moment(name);
      if (!isAlive) await new Promise(() => {});
    };
    this.line = new Line(this.server, moment, this.postmarks);
    this.line.isConnected = isConnected;
    const call = async (name: string) => {
      await this.clock.callPhone();
      await this.moment(name);
    };
    this.native.beforeOperation = (operation) => call(`before ${operation}`);
    this.native.beforeResult = (operation) => call(`after ${operation}`);
    this.app = startApp(this.native, this.line, this.signedIn);
  }

  kill(): void {
    const { die, line } = this;
    this.native = this.native.killAndReopen();
    this.start(line.isConnected);
    die();
  }

  /** Rejects if the app is killed or hangs. */
  async during(act: () => unknown): Promise<void> {
    const hangs = this.clock.nothingMoves().then(() => {
      throw new Fault('The app hangs.');
    });
    hangs.catch(() => {});
    await Promise.race([act(), this.death, hangs]);
  }

  get isInUse(): boolean {
    return this.signedIn.session !== null;
  }

  /** Never resolves if the app is killed before the server responds. */
  async signIn(email: string, portal: string): Promise<void> {
    const { app } = this;
    const session = await this.server.signIn(email, portal);
    const isHeard = app === this.app;
    // ends a session that is no longer used, as each user may only have a few
    const surplus = isHeard ? this.lastSession : session;
    if (surplus) {
      void this.server.call('POST /auth/logout', { body: { refresh_token: surplus.refresh_token } });
    }
    if (!isHeard) return new Promise(() => {});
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
    guard.contextChanged(() => revocations.applyPending());
    if (previous && previous !== session?.user.id) {
      revocations.add({ serverId: 'tovalin-test', usuarioId: previous });
    }
  }
}
