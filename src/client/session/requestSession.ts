/**
 * The one rule for responses that come late: they are wanted as long as whoever asked is still here. That is the same
 * sign-in in the same Portal, however often its token was renewed; or, for a question of nobody, still nobody.
 */
import { CanceledError } from 'axios';
import type { SessionRecord } from '../records/account';
import { isSameSession, type SessionGeneration, sessionGenerationOf } from './sessionGeneration';
import { SessionStore } from './sessionStore';

/** Null while nobody is signed in. */
export type RequestSession = SessionGeneration | null;

export const currentRequestSession = (): RequestSession => sessionGenerationOf(SessionStore.get());

export function isCurrentSession(
  requestSession: RequestSession,
  session: SessionRecord | null = SessionStore.get(),
): boolean {
  return requestSession ? isSameSession(session, requestSession) : session === null;
}

export const replacedSession = () => new CanceledError('Operação pertencente a uma sessão substituída.');

/** The response, or a cancellation: it would change or end the session of somebody else. */
export async function responseForSameSession<Result>(request: Promise<Result>): Promise<Result> {
  const requestSession = currentRequestSession();
  const result = await request;
  if (!isCurrentSession(requestSession)) throw replacedSession();
  return result;
}

/** For what can't be had again: whoever has gone on to another Portal meanwhile still wants it. */
export async function responseForSameUser<Result>(request: Promise<Result>): Promise<Result> {
  const requestSession = currentRequestSession();
  const result = await request;
  if (SessionStore.get()?.user.id !== requestSession?.userId) throw replacedSession();
  return result;
}
