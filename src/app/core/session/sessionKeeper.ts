/**
 * Manages the session that the screens show. The session itself is in `SessionStore`, where a token refresh or another
 * tab may change it at any time. The manager follows these changes, starts and ends sessions, and clears the query
 * cache when the user, Portal or permissions change.
 */
import { registerPushLifecycle } from '../../../boot/serverSwitch';
import { type ApiClient, INVALID_SESSION_EVENT, MISSING_RIGHT_EVENT } from '../../../client/apiClient';
import {
  enterablePortals,
  type PortalSummary,
  profile as profileOfUser,
  type SessionRecord,
  type SessionUser,
} from '../../../client/records/account';
import { responseBody, responseData } from '../../../client/responses';
import { isCurrentSession, responseForSameSession } from '../../../client/session/requestSession';
import { isSessionOver } from '../../../client/session/sessionEnd';
import {
  isSameSession,
  type SessionGeneration,
  sessionGenerationKey,
  sessionGenerationOf,
} from '../../../client/session/sessionGeneration';
import { SESSION_EVENT } from '../../../client/session/sessionStore';
import type { PushRegistration } from '../../../offline/push/PushRegistration';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import type { SessionRecovery } from './authContext';
import { mergeProfileIntoSession } from './sessionChanges';
import { SessionEntry } from './sessionEntry';
import { type SessionStores, ShownSession } from './shownSession';
import { SingleFlight } from './singleFlight';

export interface SessionKeeperDeps extends SessionStores {
  api: Pick<typeof ApiClient, 'get' | 'post'>;
  /** Rejects if the server selected on the phone doesn't respond. */
  checkServer: () => Promise<void>;
  push: Pick<PushRegistration, 'register' | 'unregister'>;
}

/** Throttle in milliseconds: after a refusal for a missing permission, further ones don't reload the session again. */
const LIKE_THE_LAST = 30_000;

/** Milliseconds after which a logout no longer waits for push messages to be unregistered. */
const PUSH_PATIENCE = 3000;

export class SessionKeeper {
  private readonly reloads = new SingleFlight<SessionRecord | null>();
  private readonly screens: ShownSession;
  private readonly entry: SessionEntry;
  /** When the session was last reloaded because of a missing permission. Reset once its permissions have changed. */
  private refusalCheckedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly deps: SessionKeeperDeps) {
    this.screens = new ShownSession(
      deps,
      () => {
        this.reloads.clear();
        this.refusalCheckedAt = Number.NEGATIVE_INFINITY;
      },
      () => this.operations.reloadSession(),
    );
    this.entry = new SessionEntry(deps.api, deps);
  }

  get shown() {
    return this.screens.get;
  }

  get subscribe() {
    return this.screens.subscribe;
  }

  /**
   * Follows changes of the stored session, and reloads it after refused requests, until the returned function is
   * called.
   */
  follow(): () => void {
    const { sessions, push } = this.deps;
    const { followStores } = this.screens;
    const whileFollowing = new AbortController();
    const listen = (event: string, listener: (event: Event) => void) =>
      window.addEventListener(event, listener, whileFollowing);
    listen(SESSION_EVENT, followStores);
    listen('storage', (event) => {
      if (sessions.handlesStorageKey((event as StorageEvent).key)) followStores();
    });
    const isRefusalOfPresent = (event: Event) =>
      isSameSession(sessions.get(), (event as CustomEvent<SessionGeneration>).detail);
    listen(INVALID_SESSION_EVENT, (event) => {
      if (isRefusalOfPresent(event)) this.reloadQuietly();
    });
    listen(MISSING_RIGHT_EVENT, (event) => {
      if (!isRefusalOfPresent(event) || event.timeStamp < this.refusalCheckedAt + LIKE_THE_LAST) return;
      this.refusalCheckedAt = event.timeStamp;
      // waits first, as a reload in flight may return permissions from before the refusal
      void this.reloads.whenLanded().then(() => this.reloadQuietly());
    });
    registerPushLifecycle({
      unregister: () => push.unregister('SERVER_SWITCH', sessions.get()),
      register: () => push.register(sessions.get()),
    });
    this.reloadQuietly();
    return () => whileFollowing.abort();
  }

  readonly operations = {
    login: async (credentials: { email: string; senha: string }) => {
      await this.deps.checkServer();
      return this.thenShow(this.entry.signIn(credentials));
    },

    selectPortal: (portalId: string) => this.thenShow(this.entry.choosePortal(portalId)),

    cancelPortalSelection: () => {
      this.deps.selections.clear();
      this.screens.followStores();
    },

    listPortals: async () => {
      const { portais } = await responseBody(this.deps.api.get('/auth/portais'), enterablePortals);
      this.notePortalName(portais);
      return portais;
    },

    switchPortal: async (portalId: string) => {
      const { push, sessions } = this.deps;
      await responseForSameSession(push.unregister('PORTAL_SWITCH', sessions.get()));
      const switched = this.entry.replace('/auth/trocar-portal', (present) => {
        if (!present) throw new Error('Sessão ausente');
        return { empresa_id: portalId, refresh_token: present.refresh_token };
      });
      // after a failed switch, the user needs the push messages of this Portal again
      switched.catch(() => push.register(sessions.get()));
      await this.thenShow(switched);
    },

    recoverSession: (recovery: SessionRecovery) =>
      this.thenShow(this.entry.replace('/auth/recuperar-sessao', () => recovery)),

    reloadSession: async () => {
      const generation = sessionGenerationOf(this.deps.sessions.get());
      if (!generation) return null;
      return this.reloads.run(sessionGenerationKey(generation), () => this.readProfile(generation));
    },

    logout: async () => {
      const session = this.deps.sessions.get();
      const pushEnded = Promise.race([
        this.deps.push.unregister('LOGOUT', session),
        new Promise((resolve) => setTimeout(resolve, PUSH_PATIENCE)),
      ]);
      await this.leave();
      // push messages can't be unregistered once the session has ended
      if (session) void pushEnded.then(() => this.entry.endOnServer(session));
    },

    updateSessionUser: (changes: Partial<SessionUser>) => {
      const { sessions } = this.deps;
      const session = sessions.get();
      if (!session) return;
      const { id, empresa_id, permissoes, papeis_globais, portal_admin } = session.user;
      const rights = { permissoes, papeis_globais, portal_admin };
      sessions.set({ ...session, user: { ...session.user, ...changes, id, empresa_id, ...rights } });
    },
  };

  private async thenShow<Result>(change: Promise<Result>): Promise<Result> {
    const result = await change;
    await this.screens.followStores();
    return result;
  }

  private leave(): Promise<void> {
    this.deps.sessions.clear();
    this.deps.selections.clear();
    return this.screens.followStores();
  }

  private async readProfile(requestSession: SessionGeneration): Promise<SessionRecord | null> {
    const { api, sessions } = this.deps;
    const profile = await responseData(api.get('/auth/me'), profileOfUser).catch((failure) => {
      if (isSessionOver(failure)) return null;
      throw failure;
    });
    const session = sessions.get();
    if (session && isCurrentSession(requestSession, session)) {
      if (profile?.id === session.user.id && profile.empresa_id === session.user.empresa_id) {
        const told = mergeProfileIntoSession(session, profile);
        // stored only if it differs, as every change renders all screens again
        if (!sameJsonContent(told, session)) sessions.set(told);
      } else {
        await this.leave();
      }
    }
    return sessions.get();
  }

  /**
   * Updates the Portal's name in the session, where it may be missing or outdated. Header and exported files show it.
   */
  private notePortalName(portals: PortalSummary[]): void {
    const { sessions } = this.deps;
    const session = sessions.get();
    const portal = portals.find(({ empresa_id }) => empresa_id === session?.user.empresa_id);
    if (session && portal?.nome.trim() && portal.nome !== session.portal?.nome) {
      sessions.set({ ...session, portal });
    }
  }

  /** Ignores errors: without a response, the session stays as it is. */
  private reloadQuietly(): void {
    this.operations.reloadSession().catch(() => {});
  }
}
