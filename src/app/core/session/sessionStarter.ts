import type { AxiosRequestConfig } from 'axios';
import type { ApiClient } from '../../../client/apiClient';
import {
  type PortalSelection,
  portalSelection,
  type SessionRecord,
  sessionRecord,
} from '../../../client/records/account';
import { responseBody } from '../../../client/responses';
import { createSessionReplacedError, isCurrentSession } from '../../../client/session/requestSession';
import { sessionGenerationOf } from '../../../client/session/sessionGeneration';
import { withSessionLock } from '../../../client/session/sessionRefresh';
import { type Schema, union } from '../../../text/data/schema';
import type { SessionStores } from './shownSession';

/**
 * Starts sessions. If a new session can't be stored, or is obsolete when the response arrives, it is ended on the
 * server.
 */
export class SessionStarter {
  constructor(
    private readonly api: Pick<typeof ApiClient, 'post'>,
    private readonly stores: Pick<SessionStores, 'sessions' | 'selections'>,
  ) {}

  async signIn(credentials: object): Promise<'authenticated' | 'portal-selection'> {
    const response = await this.requestNewSession(
      '/auth/login',
      credentials,
      union(portalSelection, sessionRecord),
    );
    if ('access_token' in response) {
      this.storeSession(response);
      return 'authenticated';
    }
    this.stores.sessions.clear();
    this.stores.selections.set(response);
    return 'portal-selection';
  }

  async choosePortal(portalId: string): Promise<void> {
    const selection = this.stores.selections.get();
    if (!selection) throw new Error('Seleção de Portal expirada');
    const { selection_token } = selection;
    const choice = { selection_token, empresa_id: portalId };
    this.storeSession(await this.requestNewSession('/auth/selecionar-portal', choice, sessionRecord));
  }

  /**
   * Replaces the session by another one of the same user. `bodyFor` is called after any token refresh in flight, as the
   * body may need the newest token.
   */
  async replaceSession(path: string, bodyFor: (present: SessionRecord | null) => object): Promise<void> {
    const personId = this.stores.sessions.get()?.user.id;
    await withSessionLock(async () => {
      const present = this.stores.sessions.get();
      if (present?.user.id !== personId) throw createSessionReplacedError();
      this.storeSession(
        await this.requestNewSession(path, bodyFor(present), sessionRecord, { replacesSession: true }),
      );
    });
  }

  /** Doesn't wait for the response: if the request is lost, the session expires on the server by itself. */
  endSessionOnServer({ refresh_token }: SessionRecord): void {
    if (refresh_token) this.api.post('/auth/logout', { refresh_token }).catch(() => {});
  }

  private async requestNewSession<Entry extends SessionRecord | PortalSelection>(
    path: string,
    body: object,
    description: Schema<Entry>,
    config?: AxiosRequestConfig,
  ): Promise<Entry> {
    const isSessionUnchanged = this.createSessionUnchangedCheck();
    const entry = await responseBody(this.api.post(path, body, config), description);
    if (isSessionUnchanged()) return entry;
    if ('refresh_token' in entry) this.endSessionOnServer(entry);
    throw createSessionReplacedError();
  }

  /** Returns a function that tells whether session and Portal selection are still the same as now. */
  private createSessionUnchangedCheck(): () => boolean {
    const { sessions, selections } = this.stores;
    const requestSession = sessionGenerationOf(sessions.get());
    const choice = selections.get()?.selection_token;
    return () =>
      isCurrentSession(requestSession, sessions.get()) && selections.get()?.selection_token === choice;
  }

  private storeSession(session: SessionRecord): void {
    try {
      this.stores.sessions.set(session);
    } catch (failure) {
      this.endSessionOnServer(session);
      throw failure;
    }
    this.stores.selections.clear();
  }
}
