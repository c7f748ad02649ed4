/**
 * Manages the session that the screens show. The session itself is in `SessionStore`, where a token refresh or another
 * tab may change it at any time. The manager follows these changes, starts and ends sessions, and clears the query
 * cache when the user, Portal or permissions change.
 */
import { setPushRegistrationHandlers } from '../../../boot/serverSwitch';
import { type ApiClient, INVALID_SESSION_EVENT, MISSING_RIGHT_EVENT } from '../../../client/apiClient';
import {
  accessiblePortals,
  type PortalSummary,
  profile as profileOfUser,
  type SessionRecord,
  type SessionUser,
} from '../../../client/records/account';
import { responseBody, responseData } from '../../../client/responses';
import { isCurrentSession, rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { isSessionEndError } from '../../../client/session/sessionEnd';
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
import { SessionStarter } from './sessionStarter';
import { type SessionStores, ShownSession } from './shownSession';
import { SingleFlight } from './singleFlight';

export interface SessionManagerDeps extends SessionStores {
  api: Pick<typeof ApiClient, 'get' | 'post'>;
  /** Rejects if the server selected on the phone doesn't respond. */
  checkServer: () => Promise<void>;
  push: Pick<PushRegistration, 'registerPhone' | 'unregisterPhone'>;
}

/** Throttle in milliseconds: refusals for a missing permission reload the session at most once within this time. */
const PERMISSION_CHECK_INTERVAL = 30_000;

/** Milliseconds after which a logout no longer waits for push messages to be unregistered. */
const PUSH_UNREGISTER_TIMEOUT = 3000;

export class SessionManager {
  private readonly reloads = new SingleFlight<SessionRecord | null>();
  private readonly shownSession: ShownSession;
  private readonly starter: SessionStarter;
  /** When the session was last reloaded because of a missing permission. Reset once its permissions have changed. */
  private permissionsCheckedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly deps: SessionManagerDeps) {
    this.shownSession = new ShownSession(
      deps,
      () => {
        this.reloads.clear();
        this.permissionsCheckedAt = Number.NEGATIVE_INFINITY;
      },
      () => this.operations.reloadSession(),
    );
    this.starter = new SessionStarter(deps.api, deps);
  }

  get getShownSession() {
    return this.shownSession.getShownSession;
  }

  get subscribeToSession() {
    return this.shownSession.subscribeToSession;
  }

  /**
   * Follows changes of the stored session, and reloads it after refused requests, until the returned function is
   * called.
   */
  listenForSessionChanges(): () => void {
    const { sessions, push } = this.deps;
    const { showStoredSession } = this.shownSession;
    const listening = new AbortController();
    const listen = (event: string, listener: (event: Event) => void) =>
      window.addEventListener(event, listener, listening);
    listen(SESSION_EVENT, showStoredSession);
    listen('storage', (event) => {
      if (sessions.handlesStorageKey((event as StorageEvent).key)) showStoredSession();
    });
    const isAboutCurrentSession = (event: Event) =>
      isSameSession(sessions.get(), (event as CustomEvent<SessionGeneration>).detail);
    listen(INVALID_SESSION_EVENT, (event) => {
      if (isAboutCurrentSession(event)) this.reloadSessionInBackground();
    });
    listen(MISSING_RIGHT_EVENT, (event) => {
      if (
        !isAboutCurrentSession(event) ||
        event.timeStamp < this.permissionsCheckedAt + PERMISSION_CHECK_INTERVAL
      )
        return;
      this.permissionsCheckedAt = event.timeStamp;
      // waits first, as a reload in flight may return permissions from before the refusal
      void this.reloads.waitForRunningTask().then(() => this.reloadSessionInBackground());
    });
    setPushRegistrationHandlers({
      unregister: () => push.unregisterPhone('SERVER_SWITCH', sessions.get()),
      register: () => push.registerPhone(sessions.get()),
    });
    this.reloadSessionInBackground();
    return () => listening.abort();
  }

  readonly operations = {
    login: async (credentials: { email: string; senha: string }) => {
      await this.deps.checkServer();
      return this.showSessionAfterChange(this.starter.signIn(credentials));
    },

    selectPortal: (portalId: string) => this.showSessionAfterChange(this.starter.choosePortal(portalId)),

    cancelPortalSelection: () => {
      this.deps.selections.clear();
      this.shownSession.showStoredSession();
    },

    listPortals: async () => {
      const { portais } = await responseBody(this.deps.api.get('/auth/portais'), accessiblePortals);
      this.updatePortalName(portais);
      return portais;
    },

    switchPortal: async (portalId: string) => {
      const { push, sessions } = this.deps;
      await rejectIfSessionReplaced(push.unregisterPhone('PORTAL_SWITCH', sessions.get()));
      const switched = this.starter.replaceSession('/auth/trocar-portal', (present) => {
        if (!present) throw new Error('Sessão ausente');
        return { empresa_id: portalId, refresh_token: present.refresh_token };
      });
      // after a failed switch, the user needs the push messages of this Portal again
      switched.catch(() => push.registerPhone(sessions.get()));
      await this.showSessionAfterChange(switched);
    },

    recoverSession: (recovery: SessionRecovery) =>
      this.showSessionAfterChange(this.starter.replaceSession('/auth/recuperar-sessao', () => recovery)),

    reloadSession: async () => {
      const generation = sessionGenerationOf(this.deps.sessions.get());
      if (!generation) return null;
      return this.reloads.run(sessionGenerationKey(generation), () =>
        this.updateSessionFromProfile(generation),
      );
    },

    logout: async () => {
      const session = this.deps.sessions.get();
      const pushEnded = Promise.race([
        this.deps.push.unregisterPhone('LOGOUT', session),
        new Promise((resolve) => setTimeout(resolve, PUSH_UNREGISTER_TIMEOUT)),
      ]);
      await this.clearSession();
      // push messages can't be unregistered once the session has ended
      if (session) void pushEnded.then(() => this.starter.endSessionOnServer(session));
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

  private async showSessionAfterChange<Result>(change: Promise<Result>): Promise<Result> {
    const result = await change;
    await this.shownSession.showStoredSession();
    return result;
  }

  private clearSession(): Promise<void> {
    this.deps.sessions.clear();
    this.deps.selections.clear();
    return this.shownSession.showStoredSession();
  }

  private async updateSessionFromProfile(requestSession: SessionGeneration): Promise<SessionRecord | null> {
    const { api, sessions } = this.deps;
    const profile = await responseData(api.get('/auth/me'), profileOfUser).catch((failure) => {
      if (isSessionEndError(failure)) return null;
      throw failure;
    });
    const session = sessions.get();
    if (session && isCurrentSession(requestSession, session)) {
      if (profile?.id === session.user.id && profile.empresa_id === session.user.empresa_id) {
        const told = mergeProfileIntoSession(session, profile);
        // stored only if it differs, as every change renders all screens again
        if (!sameJsonContent(told, session)) sessions.set(told);
      } else {
        await this.clearSession();
      }
    }
    return sessions.get();
  }

  /**
   * Updates the Portal's name in the session, where it may be missing or outdated. Header and exported files show it.
   */
  private updatePortalName(portals: PortalSummary[]): void {
    const { sessions } = this.deps;
    const session = sessions.get();
    const portal = portals.find(({ empresa_id }) => empresa_id === session?.user.empresa_id);
    if (session && portal?.nome.trim() && portal.nome !== session.portal?.nome) {
      sessions.set({ ...session, portal });
    }
  }

  /** Ignores errors: without a response, the session stays as it is. */
  private reloadSessionInBackground(): void {
    this.operations.reloadSession().catch(() => {});
  }
}
