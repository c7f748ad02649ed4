/**
 * Tells whether the stored session is still the one in which some work began. Each token refresh starts a new
 * generation of the same session; signing in again or switching the Portal starts another session.
 */
import type { SessionRecord } from '../records/account';

export interface SessionGeneration {
  sessionId: string | undefined;
  userId: string;
  empresaId: string;
  refreshToken: string;
}

export function sessionGenerationOf(session: SessionRecord): SessionGeneration;
export function sessionGenerationOf(session: SessionRecord | null): SessionGeneration | null;
export function sessionGenerationOf(session: SessionRecord | null): SessionGeneration | null {
  if (!session) return null;
  return {
    sessionId: session.session_id,
    userId: session.user.id,
    empresaId: session.user.empresa_id,
    refreshToken: session.refresh_token,
  };
}

/**
 * Whether `session` is the same sign-in in the same Portal, even if its token was refreshed since. Sessions stored by
 * old versions have no id until their first refresh.
 */
export function isSameSession(
  session: SessionRecord | null,
  generation: SessionGeneration,
): session is SessionRecord {
  return (
    session !== null &&
    (generation.sessionId === undefined || session.session_id === generation.sessionId) &&
    session.user.id === generation.userId &&
    session.user.empresa_id === generation.empresaId
  );
}

export function isSameSessionGeneration(
  session: SessionRecord | null,
  generation: SessionGeneration,
): boolean {
  return isSameSession(session, generation) && session.refresh_token === generation.refreshToken;
}

export function sessionGenerationKey(generation: SessionGeneration): string {
  const { sessionId, userId, empresaId, refreshToken } = generation;
  return JSON.stringify([sessionId, userId, empresaId, refreshToken]);
}
