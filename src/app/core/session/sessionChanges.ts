/** Compares and merges versions of the session, after a change on the server or in another tab. */
import type { Profile, SessionRecord } from '../../../client/records/account';

function hasSameElements(left: readonly string[], right: readonly string[]): boolean {
  const known = new Set(left);
  return known.size === new Set(right).size && right.every((value) => known.has(value));
}

/** Whether user, Portal or permissions differ: cached data must then be discarded. */
export function sessionAccessChanged(previous: SessionRecord | null, next: SessionRecord | null): boolean {
  if (!previous || !next) return previous !== next;
  return (
    previous.user.id !== next.user.id ||
    previous.user.empresa_id !== next.user.empresa_id ||
    previous.user.portal_admin !== next.user.portal_admin ||
    !hasSameElements(previous.user.permissoes, next.user.permissoes) ||
    !hasSameElements(previous.user.papeis_globais, next.user.papeis_globais)
  );
}

/** Updates the session with the user's profile, but keeps the ids of user and Portal. */
export function mergeProfileIntoSession(session: SessionRecord, profile: Profile): SessionRecord {
  const { nome, email, perfil, permissoes, papeis_globais, portal_admin, foto_url, foto_updated_at } =
    profile;
  const told = { nome, email, perfil, permissoes, papeis_globais, portal_admin, foto_url, foto_updated_at };
  return { ...session, user: { ...session.user, ...told } };
}
