import type { NativeScope } from '../../native/tovalinOffline';

/** Whom news on this device are for: one person, in one Portal, on one server. The shell knows it by this name. */
export function pushContextKey({ serverId, empresaId, usuarioId }: NativeScope): string {
  return `${serverId}:${empresaId}:${usuarioId}`;
}
