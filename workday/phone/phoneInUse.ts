/** The phone as it goes from hand to hand: the app on it starts, dies and starts again, and people come and go. */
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
  /** The last one that the server opened; the phone may have left it since. */
  private lastSession: SessionRecord | null = null;
  private death!: Promise<never>;
  private die!: () => void;

  constructor(
    private readonly server: TestServer,
    private readonly clock: DayClock,
    /** Called before and after everything that phone and server do for the app. It may do anything meanwhile. */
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

  /** Ends with the app, if that dies first. */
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

  /** Has no end when the app dies before the server's response. */
  async signIn(email: string, portal: string): Promise<void> {
    const { app } = this;
    const session = await this.server.signIn(email, portal);
    const isHeard = app === this.app;
    // nobody may have more than a few open sessions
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

  /** As the session store tells the vault. */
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
