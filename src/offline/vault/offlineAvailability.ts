/**
 * Whether work without a connection is possible here, for whom, and whether the connection is missing now.
 * Screens ask these questions while they draw, so nothing here ever fails.
 */
import { getSelectedServer } from '../../boot/selectedServer';
import type { ServerEntry } from '../../boot/serverCatalogue';
import type { NativeScope } from '../../native/tovalinOffline';
import { nativeConnected } from './connectivity';

/** Whose local records are meant. */
export interface OfflineIdentity extends NativeScope {
  canOperateExecutions: boolean;
}

/** Null in a browser, undefined while the server is being changed. */
function currentServer(): ServerEntry | null | undefined {
  try {
    return getSelectedServer();
  } catch {
    return undefined;
  }
}

/** The selected server lets the Android app work without a connection. */
export const isOfflineAuthorityConfigured = () => Boolean(currentServer()?.offlineAuthority);

/** Null in a browser, and wherever local work is impossible. */
export function resolveCurrentRoutineOfflineIdentity(person: {
  usuarioId: string | null | undefined;
  empresaId: string | null | undefined;
  canOperateExecutions: boolean;
}): OfflineIdentity | null {
  const server = currentServer();
  const usuarioId = person.usuarioId?.trim();
  const empresaId = person.empresaId?.trim();
  if (!server?.offlineAuthority || !usuarioId || !empresaId) return null;
  return { serverId: server.id, usuarioId, empresaId, canOperateExecutions: person.canOperateExecutions };
}

export function offlineNetworkUnavailable(): boolean {
  const server = currentServer();
  if (server === undefined) return true;
  return server?.offlineAuthority ? !nativeConnected() : !navigator.onLine;
}
