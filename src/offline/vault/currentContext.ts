/** Returns who uses the vault now: the signed-in user on the selected server. */
import { getSelectedServer } from '../../boot/selectedServer';
import { hasGlobalRole } from '../../client/session/permissions';
import { SessionStore } from '../../client/session/sessionStore';
import type { OfflineContext } from './authorization/offlineContext';
import type { OfflineIdentity } from './offlineAvailability';

/**
 * Key for a server, user, Portal, login and set of permissions. Null without a login; throws while the server is being
 * changed.
 */
export function currentOfflineContextKey(): string | null {
  const serverId = getSelectedServer()?.id ?? 'web';
  const session = SessionStore.get();
  if (!session?.session_id || !session.user.id || !session.user.empresa_id) return null;
  const { id, empresa_id, permissoes } = session.user;
  return [serverId, id, empresa_id, session.session_id, [...permissoes].sort().join(',')].join(':');
}

/** Null without a login, while the server is being changed, and in a browser, as it has no vault. */
export function getOfflineContextOfCurrentUser(): OfflineContext | null {
  try {
    const key = currentOfflineContextKey();
    const server = getSelectedServer();
    const user = SessionStore.get()?.user;
    if (!key || !server || !user) return null;
    return { key, serverId: server.id, usuarioId: user.id, empresaId: user.empresa_id };
  } catch {
    return null;
  }
}

/** Returns the signed-in user as owner of vault records, even one who fills no executions. */
export function getOfflineIdentityOfCurrentUser(): OfflineIdentity | null {
  const context = getOfflineContextOfCurrentUser();
  return context && { ...context, canOperateExecutions: !hasGlobalRole(SessionStore.get()) };
}
