/**
 * Decides whether a late response is still wanted: the user must be signed in to the same session and Portal as when
 * the request was sent, or still be signed out. Token refreshes don't matter.
 */
import { CanceledError } from 'axios';
import type { SessionRecord } from '../records/account';
import { isSameSession, type SessionGeneration, sessionGenerationOf } from './sessionGeneration';
import { SessionStore } from './sessionStore';

/** Session in which a request was sent; null if no user was signed in. */
export type RequestSession = SessionGeneration | null;

export const identifyCurrentSession = (): RequestSession => sessionGenerationOf(SessionStore.get());

export function isCurrentSession(
  requestSession: RequestSession,
  session: SessionRecord | null = SessionStore.get(),
): boolean {
  return requestSession ? isSameSession(session, requestSession) : session === null;
}

export const createSessionReplacedError = () =>
  new CanceledError('Operação pertencente a uma sessão substituída.');

/**
 * Returns the response. Cancelled if another session has started meanwhile, as the response belongs to the former one.
 */
export async function rejectIfSessionReplaced<Result>(request: Promise<Result>): Promise<Result> {
  const requestSession = identifyCurrentSession();
  const result = await request;
  if (!isCurrentSession(requestSession)) throw createSessionReplacedError();
  return result;
}

/** For responses that can't be requested again: they are also returned if the user has switched to another Portal. */
export async function rejectIfUserChanged<Result>(request: Promise<Result>): Promise<Result> {
  const requestSession = identifyCurrentSession();
  const result = await request;
  if (SessionStore.get()?.user.id !== requestSession?.userId) throw createSessionReplacedError();
  return result;
}
