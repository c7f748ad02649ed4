/** Reads and writes the worker's lists within a vault transaction. */
import { grantsPermission } from '../../client/session/permissions';
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import { type RoutineRow, type RoutineScopes, routineScopes } from '../../form/records/executionRecords';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { orNull, record, text } from '../../text/data/schema';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { pickOwnerIds } from '../vault/transactions/offlineScope';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import { RoutineOfflineError } from './routinePermission';
import {
  parseRecordIfOwnedBy,
  ROUTINE_META_KEY,
  ROUTINE_SCOPES,
  type RoutineKind,
  type RoutineRows,
  type RoutineSnapshotMeta,
} from './routineRecords';
import { readStoredRoutineList, writeStoredRoutineList } from './storedLists';

/** Data from the server that isn't stored yet. Missing members leave the stored ones unchanged. */
export interface StagedRoutine {
  scopes?: RoutineScopes;
  nomenclaturas?: object;
  /**
   * Keyed by kind and scope, such as 'revisoes:EQUIPE'.
   */
  lists: Map<string, { kind: RoutineKind; scope: RoutineScope; items: RoutineRows[RoutineKind][] }>;
}

const routineMeta = record({
  updatedAt: text(),
  scopes: routineScopes,
  nomenclaturas: orNull(record({})),
});

const createNotSyncedError = (message: string) => new RoutineOfflineError('OFFLINE_DATA_NOT_SYNCED', message);

/**
 * Null covers both a missing record and one of another user. Callers that must tell them apart
 * have to look at the key themselves.
 */
export async function readRoutineMetadata(vault: VaultTransaction, identity: OfflineIdentity) {
  return parseRecordIfOwnedBy(routineMeta, await vault.get(ROUTINE_META_KEY), identity);
}

export async function readRoutineScopes(vault: VaultTransaction, identity: OfflineIdentity) {
  const meta = await readRoutineMetadata(vault, identity);
  if (!meta)
    throw createNotSyncedError('Sem conexão e sem dados locais sincronizados para este usuário e Portal.');
  // This time moves with every write of any list, even if the scopes themselves stayed the same.
  return { data: meta.scopes, updatedAt: meta.updatedAt };
}

export async function readRoutineList<Kind extends RoutineKind>(
  vault: VaultTransaction,
  identity: OfflineIdentity,
  kind: Kind,
  scope: RoutineScope,
) {
  const meta = await readRoutineMetadata(vault, identity);
  // Tells a missing record from one that isn't this user's, since both came back as null. A
  // missing one isn't an error yet: the search goes on to the list.
  if (!meta && (await vault.get(ROUTINE_META_KEY)) !== null) {
    throw new RoutineOfflineError(
      'OFFLINE_IDENTITY_MISMATCH',
      'Os dados locais não pertencem ao usuário e Portal ativos.',
    );
  }
  // The team's list needs stored scopes that allow it, so without metadata it is refused. The
  // worker's own list isn't checked against the scopes.
  if (scope === 'EQUIPE' && !meta?.scopes.allowed.includes('EQUIPE')) {
    throw new RoutineOfflineError(
      'OFFLINE_PERMISSION_DENIED',
      'O escopo de equipe não está autorizado nos dados locais deste usuário e Portal.',
    );
  }
  const list = await readStoredRoutineList(vault, identity, kind, scope);
  if (!list) {
    throw createNotSyncedError(
      'Sem conexão e sem dados locais sincronizados para esta fila neste dispositivo.',
    );
  }
  // A long list is spread over several entries, which are joined here in their order. The time is
  // the list's own and may be older than that of the metadata.
  return { items: list.entries.flatMap(({ items }) => items), updatedAt: list.updatedAt };
}

export async function writeRoutineUpdates(
  vault: VaultTransaction,
  identity: OfflineIdentity,
  staged: StagedRoutine,
): Promise<string> {
  // One time for the metadata and all lists of this write, also returned for the status.
  const updatedAt = new Date().toISOString();
  const envelope = { schemaVersion: 1 as const, ...pickOwnerIds(identity), updatedAt };
  const stored = await readRoutineMetadata(vault, identity);
  // The record is replaced as a whole, so members that weren't staged must be carried over. If
  // only a list of reviews is staged, the stored scopes and terms stay. Nothing is carried over
  // from another user's record, because `stored` is null then.
  const meta: RoutineSnapshotMeta = {
    ...envelope,
    scopes: staged.scopes ?? stored?.scopes ?? null,
    nomenclaturas: staged.nomenclaturas ?? stored?.nomenclaturas ?? null,
  };
  await vault.put(ROUTINE_META_KEY, meta);
  for (const list of staged.lists.values()) await writeStoredRoutineList(vault, envelope, list);
  return updatedAt;
}

/** Changes the stored executions, in the worker's own list and in the team's. */
export async function updateStoredExecutionRows(
  vault: VaultTransaction,
  identity: OfflineIdentity,
  patch: (rows: RoutineRow[]) => RoutineRow[],
): Promise<void> {
  // The same execution can be in both lists, so both are patched. A list that was never stored is
  // skipped.
  for (const scope of ROUTINE_SCOPES) {
    const list = await readStoredRoutineList(vault, identity, 'execucoes', scope);
    // `patch` gets the rows of one entry at a time, never the whole list, so it must not depend on
    // rows elsewhere.
    for (const { key, value, items } of list?.entries ?? []) {
      const patched = patch(items);
      // Rows are compared by reference: `patch` must return the same object for an unchanged row
      // and a new one for a changed row. A row changed in place would go unnoticed and not be
      // stored. If filtering leaves 2 of 3 rows, the lengths differ and the entry is written.
      const isChanged = patched.length !== items.length || patched.some((row, index) => row !== items[index]);
      if (isChanged) await vault.put(key, { ...value, items: patched });
    }
  }
}

/** Shows the execution as started. The next action depends on the worker's permissions. */
export function markExecutionRowStarted(
  row: RoutineRow,
  executionId: string,
  { permissions }: UnlockRecord,
): RoutineRow {
  // Returning the same object tells `updateStoredExecutionRows` that nothing changed. An execution
  // that is already past 'PENDENTE' is never set back, so repeating the call does no harm.
  if (row.id !== executionId || row.status !== 'PENDENTE') return row;
  const next = grantsPermission(permissions, 'EXECUCOES_RESPONDER') ? 'CONTINUAR' : null;
  // Only 'INICIAR' is replaced. A pending row with 'INICIAR' becomes 'EM_ANDAMENTO' with
  // 'CONTINUAR', or with no action if the worker may not answer; a row whose action was already
  // null keeps null.
  return {
    ...row,
    status: 'EM_ANDAMENTO',
    acao_disponivel: row.acao_disponivel === 'INICIAR' ? next : row.acao_disponivel,
  };
}
