/** What new word from the server, or from another tab, means for the session that is shown. */
import type { Profile, SessionRecord } from '../../../client/records/account';

function isSameSet(left: readonly string[] = [], right: readonly string[] = []): boolean {
  const known = new Set(left);
  return known.size === new Set(right).size && right.every((value) => known.has(value));
}

/** Whether two states of the session differ in who, where or with which rights: then no old data may stay. */
export function sessionAccessChanged(previous: SessionRecord | null, next: SessionRecord | null): boolean {
  if (!previous || !next) return previous !== next;
  return (
    previous.user.id !== next.user.id ||
    previous.user.empresa_id !== next.user.empresa_id ||
    Boolean(previous.user.portal_admin) !== Boolean(next.user.portal_admin) ||
    !isSameSet(previous.user.permissoes, next.user.permissoes) ||
    !isSameSet(previous.user.papeis_globais, next.user.papeis_globais)
  );
}

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

/** The session with what the server now says about its user; who and where the user is stays. */
export function mergeProfileIntoSession(session: SessionRecord, profile: Profile): SessionRecord {
  return {
    ...session,
    user: {
      ...session.user,
      nome: profile.nome,
      email: profile.email,
      perfil: profile.perfil,
      permissoes: profile.permissoes ?? [],
      papeis_globais: profile.papeis_globais ?? [],
      portal_admin: Boolean(profile.portal_admin),
      foto_url: textOrNull(profile.foto_url),
      foto_updated_at: textOrNull(profile.foto_updated_at),
    },
  };
}
