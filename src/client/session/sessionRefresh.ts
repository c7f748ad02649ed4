/**
 * Renews the session when its access token has run out. All requests of all tabs that notice it share one
 * renewal: whoever comes late finds the new session in the store. Only a refusal signs the user out; a worker
 * whose signal is weak keeps the session, and the next request tries again.
 */
import axios from 'axios';
import { apiBaseUrl } from '../../boot/selectedServer';
import { normaliseError } from '../errors';
import { runExclusiveByName } from '../exclusive';
import { mayHaveArrived } from '../mayHaveArrived';
import { nativeTransport } from '../nativeTransport';
import { type SessionRecord, sessionRecord } from '../records/account';
import { rejectForeignResponses, responseBody, throwNetworkError } from '../responses';
import { replacedSession } from './requestSession';
import {
  isSameSession,
  isSameSessionGeneration,
  type SessionGeneration,
  sessionGenerationKey,
} from './sessionGeneration';
import { SessionStore } from './sessionStore';

/**
 * In milliseconds. For a minute the server still accepts a token whose successor got lost: the second request must be
 * there by then, and waits as long as any other.
 */
const TIME_LIMITS = { first: 45_000, second: 60_000 };

/** Not the client of all other requests, which waits for the renewal. */
const client = rejectForeignResponses(axios.create());

const running = new Map<string, Promise<SessionRecord>>();

/** The renewal of this generation that is under way in this tab, if any. */
export function runningRefresh(generation: SessionGeneration): Promise<SessionRecord> | undefined {
  return running.get(sessionGenerationKey(generation));
}

/** The session that follows this generation. Cancelled when another session has taken its place. */
export function refreshSession(generation: SessionGeneration): Promise<SessionRecord> {
  const key = sessionGenerationKey(generation);
  let refresh = running.get(key);
  if (!refresh) {
    refresh = replaceSession(() => renewSession(generation)).finally(() => running.delete(key));
    running.set(key, refresh);
  }
  return refresh;
}

/**
 * For whatever puts another session in the place of the present one: no other tab or request does the same meanwhile.
 * The server ends the old session before the new one has arrived here; a renewal in between would be refused, and
 * its refusal would sign the person out.
 */
export function replaceSession<Result>(replacement: () => Promise<Result>): Promise<Result> {
  return runExclusiveByName(`tovalin-auth-refresh:${SessionStore.scope}`, replacement);
}

/** Only within `replaceSession`. */
export async function renewSession(generation: SessionGeneration): Promise<SessionRecord> {
  if (isPresent(generation)) {
    try {
      const renewed = await requestRefresh(generation);
      // not every response names the Portal once more
      if (isPresent(generation)) SessionStore.set({ ...SessionStore.get(), ...renewed });
    } catch (failure) {
      // what another tab has stored can arrive here later than the turn that it passed on: then its word counts
      if (isPresent(generation)) {
        if (isRefusal(failure)) SessionStore.clear();
        throw failure;
      }
    }
  }
  const successor = SessionStore.get();
  if (!isSameSession(successor, generation)) throw replacedSession();
  return successor;
}

const isPresent = (generation: SessionGeneration) => isSameSessionGeneration(SessionStore.get(), generation);

async function requestRefresh(generation: SessionGeneration): Promise<SessionRecord> {
  const ask = (timeout: number) =>
    client.post(
      `${apiBaseUrl()}/auth/refresh`,
      { refresh_token: generation.refreshToken },
      { ...nativeTransport(), timeout },
    );
  const request = ask(TIME_LIMITS.first).catch((failure) => {
    // nobody else may happen to ask in time
    if (mayHaveArrived(failure)) return ask(TIME_LIMITS.second);
    throw failure;
  });
  const told = await responseBody(request, sessionRecord);
  // for this program, a session keeps its id for life: a response may leave it out, or bring another one
  const renewed = { ...told, session_id: generation.sessionId ?? told.session_id };
  // stored, the session of somebody else would open their data to this person
  return isSameSession(renewed, generation) ? renewed : throwNetworkError(await request);
}

/** With a code or without: whoever is kept signed in by a token that counts no more is refused everywhere. */
const isRefusal = (failure: unknown) => [400, 401, 403].includes(normaliseError(failure).status ?? 0);
