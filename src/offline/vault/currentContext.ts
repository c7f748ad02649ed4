/** On whose behalf local work would be done at this moment, as server and session say. */
import { getSelectedServer } from '../../boot/selectedServer';
import { hasGlobalRole } from '../../client/session/permissions';
import { SessionStore } from '../../client/session/sessionStore';
import type { OfflineContext } from './authorization/offlineContext';
import type { OfflineIdentity } from './offlineAvailability';

/** Another text means another context. Null while nobody is signed in; fails while the server is being changed. */
export function currentOfflineContextKey(): string | null {
  const serverId = getSelectedServer()?.id ?? 'web';
  const session = SessionStore.get();
  if (!session?.session_id || !session.user.id || !session.user.empresa_id) return null;
  const { id, empresa_id, permissoes } = session.user;
  return [serverId, id, empresa_id, session.session_id, [...permissoes].sort().join(',')].join(':');
}

/** Null also in a browser, which has no vault, and while the server is being changed. */
export function currentOfflineContext(): OfflineContext | null {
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

/** The same person, also one who doesn't go out. */
export function currentIdentity(): OfflineIdentity | null {
  const context = currentOfflineContext();
  return context && { ...context, canOperateExecutions: !hasGlobalRole(SessionStore.get()) };
}
