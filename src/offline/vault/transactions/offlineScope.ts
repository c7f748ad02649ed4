import type { NativeScope } from '../../../native/tovalinOffline';
import { hasSameMemberValues, isRecord } from '../../../text/data/records';

/** One user in one Portal. The vault is open for one scope at a time. */
export type OfflineScope = Omit<NativeScope, 'serverId'>;

export function normalizeOfflineScope(scope: OfflineScope): OfflineScope {
  const usuarioId = scope.usuarioId.trim();
  const empresaId = scope.empresaId.trim();
  if ([usuarioId, empresaId].some((id) => id === '' || id.length > 128)) {
    throw new Error('Identidade ou Portal inválido para armazenamento offline');
  }
  return { usuarioId, empresaId };
}

export function sameOfflineScope(a: OfflineScope, b: OfflineScope): boolean {
  return a.usuarioId.trim() === b.usuarioId.trim() && a.empresaId.trim() === b.empresaId.trim();
}

/** Picks the members that identify the owner of a record, as native calls expect them. */
export const pickOwnerIds = ({ serverId, usuarioId, empresaId }: NativeScope): NativeScope => ({
  serverId,
  usuarioId,
  empresaId,
});

export const isRecordOwnedBy = (record: unknown, owner: NativeScope): record is Record<string, unknown> =>
  isRecord(record) && hasSameMemberValues(record, pickOwnerIds(owner));
