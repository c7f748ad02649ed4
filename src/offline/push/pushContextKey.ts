import type { NativeScope } from '../../native/tovalinOffline';

/** Identifies the user, Portal and server that push messages are for. The Android shell uses the same key. */
export function pushContextKey({ serverId, empresaId, usuarioId }: NativeScope): string {
  return `${serverId}:${empresaId}:${usuarioId}`;
}
