/**
 * HTTP client for all requests to the server. It rejects addresses outside the selected server, adds the access token,
 * refreshes it when it has expired, and cancels failed requests of a replaced session.
 */
import axios, { AxiosError, type AxiosResponse, CanceledError, type InternalAxiosRequestConfig } from 'axios';
import { apiBaseUrl, assertPathWithinApi, getSelectedServer, serverScope } from '../boot/selectedServer';
import { CodedError } from '../text/data/codedErrors';
import { buildAndroidRequestConfig } from './buildAndroidRequestConfig';
import { isHttpClientError, UNREADABLE_FILE_TEXT } from './errors';
import type { SessionRecord } from './records/account';
import { rejectProxyResponses } from './responses';
import { createSessionReplacedError, isCurrentSession } from './session/requestSession';
import { isSessionEndError } from './session/sessionEnd';
import {
  isSameSession,
  isSameSessionGeneration,
  type SessionGeneration,
  sessionGenerationOf,
} from './session/sessionGeneration';
import {
  findRunningSessionRefresh,
  refreshSession,
  refreshSessionWithinLock,
} from './session/sessionRefresh';
import { SessionStore } from './session/sessionStore';
import { isSaveRequest, withStallTimeout } from './stallTimeout';

/** Server, Portal and user to which an uploaded evidence belongs. The upload is refused for any other. */
export interface EvidenceContext {
  environment: string;
  tenant: string;
  user: string;
}

declare module 'axios' {
  interface AxiosRequestConfig {
    evidenceContext?: EvidenceContext;
    /**
     * For requests inside `withSessionLock` that start another session: they refresh an expired token without waiting
     * for that lock.
     */
    replacesSession?: boolean;
    /** Set by the client: the session in which the request was sent. */
    sessionGeneration?: SessionGeneration;
    /** Set by the client: the request was repeated with a new token, which happens only once. */
    isRepeated?: boolean;
  }
}

/**
 * Window event: a response suggests that the session has ended. Its `detail` is the `SessionGeneration`. Listeners
 * check with the server before they sign the user out.
 */
export const INVALID_SESSION_EVENT = 'tovalin-invalid-session';

/**
 * Window event: a request was refused for a missing permission, so the session's permissions may be outdated. `detail`
 * is the `SessionGeneration`.
 */
export const MISSING_RIGHT_EVENT = 'tovalin-missing-right';

/** Window event: the server no longer accepts the phone's offline grant. `detail` is the `SessionGeneration`. */
export const REFUSED_GRANT_EVENT = 'tovalin-refused-grant';

export const ApiClient = rejectProxyResponses(axios.create({ baseURL: apiBaseUrl() }));
ApiClient.interceptors.request.use(authorizeRequest);
ApiClient.interceptors.response.use(undefined, (failure) =>
  retryWithFreshToken(failure).catch(detectUnreadableFile).catch(rethrowWithoutSecrets),
);

async function authorizeRequest(request: InternalAxiosRequestConfig): Promise<InternalAxiosRequestConfig> {
  const { url = '', evidenceContext } = request;
  assertPathWithinApi(url, request.baseURL);
  const server = getSelectedServer();
  if (!request.isRepeated) {
    Object.assign(request, buildAndroidRequestConfig());
    // requests with a timeout of their own end after that time, even if bytes still move
    if (!request.timeout) request.adapter = withStallTimeout(request.adapter);
  }
  if (server) {
    if (evidenceContext && evidenceContext.environment !== serverScope(server)) {
      throw new Error('Servidor da evidência não corresponde ao selecionado; dados preservados.');
    }
  } else {
    // Bypasses the browser's cache, as some servers let browsers cache responses: after a save, lists would be
    // outdated, and the next user of the browser would see this one's photo. Browsers don't use their cache for
    // requests with a condition, and no response has this tag. `no-cache` wouldn't work in Safari.
    request.headers.set('If-None-Match', '"none"');
  }

  // an offline grant belongs to one generation of the session, so requesting it must not race a token refresh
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

async function retryWithFreshToken(failure: unknown): Promise<AxiosResponse> {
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
    // no event for `/auth/me`, which the listeners of these events request to check the session
    if (path !== '/auth/me') {
      const dispatch = (event: string) =>
        window.dispatchEvent(new CustomEvent(event, { detail: generation }));
      if (isSessionEndError(failure)) dispatch(INVALID_SESSION_EVENT);
      else if (code === 'FORBIDDEN') dispatch(MISSING_RIGHT_EVENT);
      else if (response?.status === 412) dispatch(REFUSED_GRANT_EVENT);
    }
    throw failure;
  }

  const renew = request.replacesSession ? refreshSessionWithinLock : refreshSession;
  const { refresh_token } = await renew(generation);
  if (path === '/auth/trocar-portal') {
    request.data = JSON.stringify({ ...JSON.parse(request.data), refresh_token });
  }
  return ApiClient.request({ ...request, isRepeated: true });
}

/** Browsers report a chosen file that was changed, moved or deleted as a network error, which would be retried. */
async function detectUnreadableFile(failure: unknown): Promise<never> {
  const isUnanswered = isHttpClientError(failure) && failure.code === AxiosError.ERR_NETWORK;
  const body: unknown = isUnanswered && failure.config?.data;
  for (const part of body instanceof FormData ? body.values() : []) {
    // reads only the first bytes, as the file may be large
    if (part instanceof Blob) await part.stream().getReader().read().catch(throwUnreadableFile);
  }
  throw failure;
}

function throwUnreadableFile(): never {
  throw new CodedError('FILE_UNREADABLE', UNREADABLE_FILE_TEXT);
}

/** Removes the request from the error, as logs must contain neither tokens nor passwords. */
function rethrowWithoutSecrets(failure: unknown): never {
  if (isHttpClientError(failure) && failure.config) {
    failure.isSave = isSaveRequest(failure.config) && Boolean(failure.config.sessionGeneration);
  }
  const parts = isHttpClientError(failure) ? [failure, failure.response ?? {}] : [];
  for (const part of parts) {
    Reflect.deleteProperty(part, 'config');
    Reflect.deleteProperty(part, 'request');
  }
  throw failure;
}

/**
 * Waits for a token refresh in flight, then returns the current generation. Cancelled if the session or its permissions
 * have changed.
 */
export async function awaitStableSession(): Promise<SessionGeneration> {
  const session = SessionStore.get();
  if (!session) throw createSessionReplacedError();
  const generation = sessionGenerationOf(session);
  const refresh = findRunningSessionRefresh(generation);
  if (!refresh) return generation;

  const renewed = await refresh;
  const next = sessionGenerationOf(renewed);
  const isStable =
    isSameSession(renewed, generation) &&
    isSameSessionGeneration(SessionStore.get(), next) &&
    serializePermissions(renewed) === serializePermissions(session);
  if (!isStable) throw createSessionReplacedError();
  return next;
}

function serializePermissions({ user }: SessionRecord): string {
  return JSON.stringify([[...user.permissoes].sort(), [...user.papeis_globais].sort()]);
}
