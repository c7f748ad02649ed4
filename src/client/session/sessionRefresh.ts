/**
 * Refreshes the session when its access token has expired. Requests of all tabs share one refresh, and late ones find
 * the new session in the store. Only a refusal signs the user out: on a weak connection the session stays, and the next
 * request tries again.
 */
import axios from 'axios';
import { apiBaseUrl } from '../../boot/selectedServer';
import { buildAndroidRequestConfig } from '../buildAndroidRequestConfig';
import { normaliseError } from '../errors';
import { runExclusiveByName } from '../exclusive';
import { mayRequestHaveSucceeded } from '../mayRequestHaveSucceeded';
import { type SessionRecord, sessionRecord } from '../records/account';
import { rejectProxyResponses, responseBody, throwNetworkError } from '../responses';
import { createSessionReplacedError } from './requestSession';
import {
  isSameSession,
  isSameSessionGeneration,
  type SessionGeneration,
  sessionGenerationKey,
} from './sessionGeneration';
import { SessionStore } from './sessionStore';

/**
 * Timeouts in milliseconds. If the response gets lost, the server accepts the old token for one more minute: the second
 * request must arrive within that time.
 */
const TIME_LIMITS = { first: 45_000, second: 60_000 };

/** Separate from `ApiClient`, whose requests wait for the refresh. */
const client = rejectProxyResponses(axios.create());

const runningRefreshes = new Map<string, Promise<SessionRecord>>();

/** The refresh of this generation that is in flight in this tab, if any. */
export function findRunningSessionRefresh(generation: SessionGeneration): Promise<SessionRecord> | undefined {
  return runningRefreshes.get(sessionGenerationKey(generation));
}

/** Returns the refreshed session. Cancelled if another session has replaced it. */
export function refreshSession(generation: SessionGeneration): Promise<SessionRecord> {
  const key = sessionGenerationKey(generation);
  let refresh = runningRefreshes.get(key);
  if (!refresh) {
    refresh = withSessionLock(() => refreshSessionWithinLock(generation)).finally(() =>
      runningRefreshes.delete(key),
    );
    runningRefreshes.set(key, refresh);
  }
  return refresh;
}

/**
 * Lock for everything that replaces the session, across all tabs and requests. The server ends the old session before
 * the new one has arrived: a refresh in between would be refused, and sign the user out.
 */
export function withSessionLock<Result>(replacement: () => Promise<Result>): Promise<Result> {
  return runExclusiveByName(`tovalin-auth-refresh:${SessionStore.scope}`, replacement);
}

/** Call it only inside `withSessionLock`. */
export async function refreshSessionWithinLock(generation: SessionGeneration): Promise<SessionRecord> {
  if (isCurrentSessionGeneration(generation)) {
    try {
      const renewed = await requestSessionRefresh(generation);
      // some responses leave out the Portal, so the old one is kept
      if (isCurrentSessionGeneration(generation)) SessionStore.set({ ...SessionStore.get(), ...renewed });
    } catch (failure) {
      // ignores the failure if another tab has refreshed the token: this tab may get the lock before it sees that
      // change
      if (isCurrentSessionGeneration(generation)) {
        if (isRefreshRefused(failure)) SessionStore.clear();
        throw failure;
      }
    }
  }
  const successor = SessionStore.get();
  if (!isSameSession(successor, generation)) throw createSessionReplacedError();
  return successor;
}

const isCurrentSessionGeneration = (generation: SessionGeneration) =>
  isSameSessionGeneration(SessionStore.get(), generation);

async function requestSessionRefresh(generation: SessionGeneration): Promise<SessionRecord> {
  const sendRequest = (timeout: number) =>
    client.post(
      `${apiBaseUrl()}/auth/refresh`,
      { refresh_token: generation.refreshToken },
      { ...buildAndroidRequestConfig(), timeout },
    );
  const request = sendRequest(TIME_LIMITS.first).catch((failure) => {
    // retries at once, as the server accepts the old token only for a minute
    if (mayRequestHaveSucceeded(failure)) return sendRequest(TIME_LIMITS.second);
    throw failure;
  });
  const told = await responseBody(request, sessionRecord);
  // the id never changes in this program, although a response may leave it out or contain another one
  const renewed = { ...told, session_id: generation.sessionId ?? told.session_id };
  // a response with another user's session must not be stored, as it would show that user's data
  return isSameSession(renewed, generation) ? renewed : throwNetworkError(await request);
}

/**
 * Checks only the status, as some refusals have no error code. If they were ignored, the user would stay signed in, but
 * all requests would fail.
 */
const isRefreshRefused = (failure: unknown) => [400, 401, 403].includes(normaliseError(failure).status ?? 0);
