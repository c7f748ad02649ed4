/**
 * Stores the worker's lists in the vault: short ones in one entry, long ones in several. Each list must be read or
 * written within one transaction, so that its entries match.
 */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { NativeScope } from '../../native/tovalinOffline';
import { isRecord } from '../../text/data/records';
import { number, parse, record, required, text } from '../../text/data/schema';
import { splitIntoJsonLists } from '../vault/splitIntoJsonLists';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import {
  parseRecordIfOwnedBy,
  type RoutineKind,
  type RoutineQueueSnapshot,
  type RoutineRecord,
  type RoutineRows,
  routineQueueKey,
  routineRows,
} from './routineRecords';

interface StoredList<Kind extends RoutineKind> {
  updatedAt: string;
  /** Vault entries of the rows, in the order of the list. */
  entries: { key: string; value: object; items: RoutineRows[Kind][] }[];
}

const listHead = record({ updatedAt: text(), parts: number() });

const buildListPartKeys = (key: string, count: number) =>
  Array.from({ length: count }, (_, part) => `${key}:${part}`);

/** Null if the phone has no such list of this user. */
export async function readStoredRoutineList<Kind extends RoutineKind>(
  vault: VaultTransaction,
  owner: NativeScope,
  kind: Kind,
  scope: RoutineScope,
): Promise<StoredList<Kind> | null> {
  const listKey = routineQueueKey(kind, scope);
  const list = await vault.get(listKey);
  const head = parseRecordIfOwnedBy(listHead, list, owner);
  if (!head) return null;
  const entries: StoredList<Kind>['entries'] = [];
  for (const key of head.parts > 0 ? buildListPartKeys(listKey, head.parts) : [listKey]) {
    const value = key === listKey ? list : await vault.get(key);
    const items = isRecord(value) && parse(required.list(routineRows[kind]), value.items);
    if (!items) return null;
    entries.push({ key, value, items });
  }
  return { updatedAt: head.updatedAt, entries };
}

/** Stores the list, and clears what is left of a longer previous one. */
export async function writeStoredRoutineList(
  vault: VaultTransaction,
  head: RoutineRecord,
  { kind, scope, items }: Required<Pick<RoutineQueueSnapshot, 'kind' | 'scope' | 'items'>>,
): Promise<void> {
  const listKey = routineQueueKey(kind, scope);
  const before = parseRecordIfOwnedBy(listHead, await vault.get(listKey), head);
  const texts = splitIntoJsonLists(items);
  const parts = texts.length > 1 ? texts.length : 0;
  const list: RoutineQueueSnapshot = { ...head, kind, scope, ...(parts > 0 ? { parts } : { items }) };
  await Promise.all([
    vault.put(listKey, list),
    ...buildListPartKeys(listKey, Math.max(parts, before?.parts ?? 0)).map((key, part) =>
      vault.putJson(key, part < parts ? `{"items":${texts[part]}}` : 'null'),
    ),
  ]);
}
