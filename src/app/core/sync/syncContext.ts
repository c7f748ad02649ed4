/** The user whose data is synced, and what they may read and send. */
import type { SessionRecord } from '../../../client/records/account';
import { hasGlobalRole } from '../../../client/session/permissions';
import { pushContextKey } from '../../../offline/push/pushContextKey';

export interface SyncRights {
  canAccessExecutions: boolean;
  canAccessReviews: boolean;
  canOperateExecutions: boolean;
  canCreateIndividualExecution: boolean;
  canAccessTargets: boolean;
}

export interface SyncContext extends SyncRights {
  /** `web` in a browser. */
  serverId: string;
  usuarioId: string;
  empresaId: string;
}

/** Returns null if nobody is signed in, and for users with a global role, as they have no executions. */
export function buildSyncContext(
  session: SessionRecord | null,
  serverId: string,
  rights: SyncRights,
): SyncContext | null {
  const { id: usuarioId, empresa_id: empresaId } = session?.user ?? {};
  if (!usuarioId || !empresaId || hasGlobalRole(session)) return null;
  return { serverId, usuarioId, empresaId, ...rights };
}

export const syncContextKey = (context: SyncContext | null) => (context ? pushContextKey(context) : '');
