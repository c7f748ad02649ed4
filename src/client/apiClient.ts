/**
 * Every request to the server goes through `ApiClient`. It keeps requests within the selected server, sends the
 * session's token, renews that once it has run out, and drops the failures of a session that was replaced.
 */
import axios, { type AxiosResponse, CanceledError, type InternalAxiosRequestConfig } from 'axios';
import { apiBaseUrl, assertWithinApi, getSelectedServer, serverScope } from '../boot/selectedServer';
import { isHttpClientError } from './errors';
import { nativeTransport } from './nativeTransport';
import type { SessionRecord } from './records/account';
import { rejectForeignResponses } from './responses';
import { isCurrentSession, replacedSession } from './session/requestSession';
import { isSessionOver } from './session/sessionEnd';
import {
  isSameSession,
  isSameSessionGeneration,
  type SessionGeneration,
  sessionGenerationOf,
} from './session/sessionGeneration';
import { refreshSession, renewSession, runningRefresh } from './session/sessionRefresh';
import { SessionStore } from './session/sessionStore';
import { isSave, withStallTimeout } from './stallTimeout';

/** Whose evidence an upload carries: it may go out under no other server, Portal or user. */
export interface EvidenceContext {
  environment: string;
  tenant: string;
  user: string;
}

declare module 'axios' {
  interface AxiosRequestConfig {
    evidenceContext?: EvidenceContext;
    /** The request gets another session, inside `replaceSession`: only it may renew the present one meanwhile. */
    replacesSession?: boolean;
    /** Set by the client itself: the session that the request was sent under. */
    sessionGeneration?: SessionGeneration;
    /** Set by the client itself: the request was repeated with a new token, which happens once. */
    isRepeated?: boolean;
  }
}

/**
 * Fired on the window when a response suggests that the session has ended, with its `SessionGeneration` as
 * detail. Whoever listens asks the server before believing it.
 */
export const INVALID_SESSION_EVENT = 'tovalin-invalid-session';

/** Fired in the same way when a right was missing: the user may have lost one that the session still names. */
export const MISSING_RIGHT_EVENT = 'tovalin-missing-right';

/** Fired in the same way when the server no longer takes the phone's permission to work offline. */
export const REFUSED_GRANT_EVENT = 'tovalin-refused-grant';

export const ApiClient = rejectForeignResponses(axios.create({ baseURL: apiBaseUrl() }));
ApiClient.interceptors.request.use(prepareRequest);
ApiClient.interceptors.response.use(undefined, (failure) => handleFailure(failure).catch(tellFailure));

async function prepareRequest(request: InternalAxiosRequestConfig): Promise<InternalAxiosRequestConfig> {
  const { url = '', evidenceContext } = request;
  assertWithinApi(url, request.baseURL);
  const server = getSelectedServer();
  if (!request.isRepeated) {
    Object.assign(request, nativeTransport());
    // some wait no longer than it is worth, whatever the line does
    if (!request.timeout) request.adapter = withStallTimeout(request.adapter);
  }
  if (server) {
    if (evidenceContext && evidenceContext.environment !== serverScope(server)) {
      throw new Error('Servidor da evidência não corresponde ao selecionado; dados preservados.');
    }
  } else {
    // Some servers let browsers keep responses: lists would stay as they were before a save, and as many addresses are
    // the same for everybody, the next person would see this one's photo. A request with a condition of its own
    // passes by whatever a browser keeps; Safari goes on showing that to one that only says `no-cache`. No response has
    // this tag.
    request.headers.set('If-None-Match', '"none"');
  }

  // the permission to work offline is given to one generation of the session, so it must not race a renewal
  if (/^\/auth\/offline-authorization(\/challenge)?(\?|$)/.test(url)) await awaitStableSession();

  const session = SessionStore.get();
  if (request.sessionGeneration && !isSameSession(session, request.sessionGeneration)) {
    throw new CanceledError('Sessão substituída durante a renovação.');
  }
  if (
    evidenceContext &&
    (session?.user.id !== evidenceContext.user || session.user.empresa_id !== evidenceContext.tenant)
  ) {
    throw new Error('Sessão/Portal alterado; envio de evidência pausado.');
  }
  if (session) {
    request.headers.set('Authorization', `Bearer ${session.access_token}`);
    request.sessionGeneration = sessionGenerationOf(session);
  }
  return request;
}

async function handleFailure(failure: unknown): Promise<AxiosResponse> {
  if (!isHttpClientError(failure) || !failure.config) throw failure;
  const { config: request, response } = failure;
  const { sessionGeneration: generation, url: path = '' } = request;
  if (!generation) throw failure;
  if (!isCurrentSession(generation)) {
    throw new CanceledError('Resposta pertencente a uma sessão substituída.');
  }

  const code = response?.data?.error?.code;
  const isTokenExpired = response?.status === 401 && code !== 'INVALID_REFRESH_TOKEN';
  if (!isTokenExpired || !generation.refreshToken || request.isRepeated || request.evidenceContext) {
    // `/auth/me` is the question that follows the signal, and its asker draws the conclusion
    if (path !== '/auth/me') {
      const tell = (event: string) => window.dispatchEvent(new CustomEvent(event, { detail: generation }));
      if (isSessionOver(failure)) tell(INVALID_SESSION_EVENT);
      else if (code === 'FORBIDDEN') tell(MISSING_RIGHT_EVENT);
      else if (response?.status === 412) tell(REFUSED_GRANT_EVENT);
    }
    throw failure;
  }

  const renew = request.replacesSession ? renewSession : refreshSession;
  const { refresh_token } = await renew(generation);
  if (path === '/auth/trocar-portal') {
    request.data = JSON.stringify({ ...JSON.parse(request.data), refresh_token });
  }
  return ApiClient.request({ ...request, isRepeated: true });
}

/** Whoever logs a failure must find neither tokens nor passwords in it. */
function tellFailure(failure: unknown): never {
  if (isHttpClientError(failure) && failure.config) {
    failure.isSave = isSave(failure.config) && Boolean(failure.config.sessionGeneration);
  }
  const parts = isHttpClientError(failure) ? [failure, failure.response ?? {}] : [];
  for (const part of parts) {
    Reflect.deleteProperty(part, 'config');
    Reflect.deleteProperty(part, 'request');
  }
  throw failure;
}

/** The present generation, once no renewal of it is under way. Cancelled when rights have changed with it. */
export async function awaitStableSession(): Promise<SessionGeneration> {
  const session = SessionStore.get();
  if (!session) throw replacedSession();
  const generation = sessionGenerationOf(session);
  const refresh = runningRefresh(generation);
  if (!refresh) return generation;

  const renewed = await refresh;
  const next = sessionGenerationOf(renewed);
  const isStable =
    isSameSession(renewed, generation) &&
    isSameSessionGeneration(SessionStore.get(), next) &&
    rightsOf(renewed) === rightsOf(session);
  if (!isStable) throw replacedSession();
  return next;
}

function rightsOf({ user }: SessionRecord): string {
  return JSON.stringify([[...user.permissoes].sort(), [...user.papeis_globais].sort()]);
}
