/**
 * Who is signed in, as the screens see it. The session itself lies in the session store, where a token refresh
 * or another tab may change it at any time; the keeper follows it there, starts and ends it, and sees to it
 * that no data of the former person, Portal or rights is left in the query cache.
 */
import type { QueryClient } from '@tanstack/react-query';
import { type ApiClient, INVALID_SESSION_EVENT } from '../../../client/apiClient';
import type {
  PortalSelection,
  PortalSummary,
  Profile,
  SessionRecord,
  SessionUser,
} from '../../../client/records/account';
import { replacedSession } from '../../../client/session/asker';
import {
  isSameSession,
  type SessionGeneration,
  sessionGenerationKey,
  sessionGenerationOf,
} from '../../../client/session/sessionGeneration';
import { SESSION_EVENT, type SessionStore } from '../../../client/session/sessionStore';
import { isSamePhotoUser, pruneQueryCacheKeepingAvatar, removeAvatarEntry } from '../avatar/avatarCache';
import type { SessionRecovery } from './authContext';
import type { portalSelectionStore } from './portalSelectionStore';
import { isSessionInvalidatingError, mergeProfileIntoSession, sessionAccessChanged } from './sessionChanges';
import { SingleFlight } from './singleFlight';

interface World {
  api: Pick<typeof ApiClient, 'get' | 'post'>;
  sessions: Pick<typeof SessionStore, 'get' | 'set' | 'clear' | 'handlesStorageKey'>;
  selections: Pick<typeof portalSelectionStore, 'get' | 'set' | 'clear'>;
  queries: QueryClient;
  /** Fails when the server that the phone has chosen doesn't answer. */
  checkServer: () => Promise<void>;
}

interface Shown {
  session: SessionRecord | null;
  /** A sign-in that waits for the choice of a Portal. */
  portalSelection: PortalSelection | null;
}

export function createSessionKeeper({ api, sessions, selections, queries, checkServer }: World) {
  let shown: Shown = { session: sessions.get(), portalSelection: selections.get() };
  const listeners = new Set<() => void>();
  const reloads = new SingleFlight<SessionRecord | null>();
  /** Moves with every change, so that whoever has waited can tell that a later change decides. */
  let turn = 0;

  function show(change: Partial<Shown>) {
    shown = { ...shown, ...change };
    for (const listener of listeners) listener();
  }

  /** Every change of session comes through here, whoever stored it: this tab, a token refresh, another tab. */
  async function followStores() {
    turn += 1;
    const pass = turn;
    const previous = shown.session;
    const session = sessions.get();
    if (sessionAccessChanged(previous, session)) {
      reloads.clear();
      await queries.cancelQueries();
      if (pass !== turn) return;
      pruneQueryCacheKeepingAvatar(queries, previous?.user, session?.user);
    } else if (!isSamePhotoUser(previous?.user, session?.user)) {
      removeAvatarEntry(queries, previous?.user);
    }
    show({ session, portalSelection: selections.get() });
  }

  async function enter(session: SessionRecord) {
    sessions.set(session);
    selections.clear();
    await followStores();
  }

  async function leave() {
    sessions.clear();
    selections.clear();
    await followStores();
  }

  /** The session is over here, whatever the server says to it; unanswered, it ends there by its age. */
  function endOnServer({ refresh_token }: SessionRecord) {
    api.post('/auth/logout', { refresh_token }).catch(() => {});
  }

  /** Answers whether the same person is still signed in here, or still choosing a Portal, as at this moment. */
  function watchSituation(): () => boolean {
    const generation = sessionGenerationOf(sessions.get());
    const choice = selections.get()?.selection_token;
    return () => {
      const session = sessions.get();
      const isSame = generation ? isSameSession(session, generation) : session === null;
      return isSame && selections.get()?.selection_token === choice;
    };
  }

  /** A session that comes late, after another one began or the wish was given up, takes nobody's place. */
  async function requestSession<Answer extends SessionRecord | PortalSelection = SessionRecord>(
    path: string,
    body: object,
  ): Promise<Answer> {
    const isStillWanted = watchSituation();
    const { data } = await api.post<Answer>(path, body);
    if (isStillWanted()) return data;
    if ('refresh_token' in data) endOnServer(data);
    throw replacedSession();
  }

  async function readProfile(generation: SessionGeneration): Promise<SessionRecord | null> {
    const profile = await api.get<{ data: Profile }>('/auth/me').then(
      ({ data }) => data.data,
      (failure) => {
        if (isSessionInvalidatingError(failure)) return null;
        throw failure;
      },
    );
    const session = sessions.get();
    // an answer about a session that has been replaced says nothing about the present one
    if (session && isSameSession(session, generation)) {
      if (profile?.id === session.user.id && profile.empresa_id === session.user.empresa_id) {
        sessions.set(mergeProfileIntoSession(session, profile));
      } else {
        await leave();
      }
    }
    return sessions.get();
  }

  async function reloadSession(): Promise<SessionRecord | null> {
    const generation = sessionGenerationOf(sessions.get());
    if (!generation) return null;
    return reloads.run(sessionGenerationKey(generation), () => readProfile(generation));
  }

  /** For reloads that nobody waits for: without an answer the session stays as it is. */
  function reloadQuietly() {
    reloadSession().catch(() => {});
  }

  function followOtherTab({ key }: StorageEvent) {
    if (sessions.handlesStorageKey(key)) followStores();
  }

  function followRefusal(event: Event) {
    const { detail: refused } = event as CustomEvent<SessionGeneration>;
    if (isSameSession(sessions.get(), refused)) reloadQuietly();
  }

  const operations = {
    async login(credentials: { email: string; senha: string }) {
      await checkServer();
      const answer = await requestSession<SessionRecord | PortalSelection>('/auth/login', credentials);
      if ('requires_portal_selection' in answer) {
        sessions.clear();
        selections.set(answer);
        await followStores();
        return 'portal-selection';
      }
      await enter(answer);
      return 'authenticated';
    },

    async selectPortal(portalId: string) {
      const selection = selections.get();
      if (!selection) throw new Error('Seleção de Portal expirada');
      const { selection_token } = selection;
      await enter(await requestSession('/auth/selecionar-portal', { selection_token, empresa_id: portalId }));
    },

    cancelPortalSelection() {
      selections.clear();
      show({ portalSelection: null });
    },

    async listPortals() {
      return (await api.get<{ portais: PortalSummary[] }>('/auth/portais')).data.portais;
    },

    async switchPortal(portalId: string) {
      const session = sessions.get();
      if (!session) throw new Error('Sessão ausente');
      const { refresh_token } = session;
      await enter(await requestSession('/auth/trocar-portal', { empresa_id: portalId, refresh_token }));
    },

    async recoverSession(recovery: SessionRecovery) {
      await enter(await requestSession('/auth/recuperar-sessao', recovery));
    },

    reloadSession,

    async logout() {
      const session = sessions.get();
      await leave();
      if (session) endOnServer(session);
    },

    updateSessionUser(changes: Partial<SessionUser>) {
      const session = sessions.get();
      if (!session) return;
      const { id, empresa_id, permissoes, papeis_globais, portal_admin } = session.user;
      sessions.set({
        ...session,
        user: { ...session.user, ...changes, id, empresa_id, permissoes, papeis_globais, portal_admin },
      });
    },
  };

  return {
    shown: () => shown,

    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    /** Keeps in step with the stored session and the server, until the function that it answers is called. */
    follow() {
      window.addEventListener(SESSION_EVENT, followStores);
      window.addEventListener('storage', followOtherTab);
      window.addEventListener(INVALID_SESSION_EVENT, followRefusal);
      reloadQuietly();
      return () => {
        window.removeEventListener(SESSION_EVENT, followStores);
        window.removeEventListener('storage', followOtherTab);
        window.removeEventListener(INVALID_SESSION_EVENT, followRefusal);
      };
    },

    operations,
  };
}
