/**
 * Whether and for whom this device supports offline work, and whether it is offline now. React calls these functions
 * while rendering, so none throws.
 */
import { getSelectedServer } from '../../boot/selectedServer';
import type { ServerEntry } from '../../boot/serverCatalogue';
import type { NativeScope } from '../../native/tovalinOffline';
import { nativeConnected } from './connectivity';

/** The user whose vault records are read or written. */
export interface OfflineIdentity extends NativeScope {
  canOperateExecutions: boolean;
}

/** Null in a browser, undefined while the server is being changed. */
function findSelectedServer(): ServerEntry | null | undefined {
  try {
    return getSelectedServer();
  } catch {
    return undefined;
  }
}

/** Whether the selected server lets the Android app work without a connection. */
export const isOfflineAuthorityConfigured = () => Boolean(findSelectedServer()?.offlineAuthority);

/** Null if the user can't work without a connection, as in a browser. */
export function resolveCurrentRoutineOfflineIdentity(person: {
  usuarioId: string | null | undefined;
  empresaId: string | null | undefined;
  canOperateExecutions: boolean;
}): OfflineIdentity | null {
  const server = findSelectedServer();
  const usuarioId = person.usuarioId?.trim();
  const empresaId = person.empresaId?.trim();
  if (!server?.offlineAuthority || !usuarioId || !empresaId) return null;
  return { serverId: server.id, usuarioId, empresaId, canOperateExecutions: person.canOperateExecutions };
}

export function offlineNetworkUnavailable(): boolean {
  const server = findSelectedServer();
  if (server === undefined) return true;
  return server?.offlineAuthority ? !nativeConnected() : !navigator.onLine;
}
