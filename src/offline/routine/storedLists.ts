/**
 * One of the worker's lists in the vault: a short one in a single entry, a long one in parts beside it. Whoever calls
 * these within one transaction finds and leaves parts that belong together.
 */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { NativeScope } from '../../native/tovalinOffline';
import { isRecord } from '../../text/data/records';
import { jsonParts } from '../vault/entryParts';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import {
  ownRoutineRecord,
  type RoutineItems,
  type RoutineKind,
  type RoutineQueueSnapshot,
  type RoutineRecord,
  routineQueueKey,
} from './routineRecords';

interface StoredList<Kind extends RoutineKind> {
  updatedAt: string;
  /** In the order of the list. */
  entries: { key: string; value: { items: RoutineItems[Kind][number][] } }[];
}

const partKeys = (key: string, count = 0) => Array.from({ length: count }, (_, part) => `${key}:${part}`);

const holdsRows = (value: unknown) => isRecord(value) && Array.isArray(value.items);

/** Null when this phone has no such list of this person. */
export async function readList<Kind extends RoutineKind>(
  vault: VaultTransaction,
  owner: NativeScope,
  kind: Kind,
  scope: RoutineScope,
): Promise<StoredList<Kind> | null> {
  const listKey = routineQueueKey(kind, scope);
  const list = ownRoutineRecord<RoutineQueueSnapshot>(await vault.get(listKey), owner);
  if (!list) return null;
  const entries = list.parts
    ? await Promise.all(
        partKeys(listKey, list.parts).map(async (key) => ({ key, value: await vault.get(key) })),
      )
    : [{ key: listKey, value: list }];
  if (!entries.every(({ value }) => holdsRows(value))) return null;
  return { updatedAt: list.updatedAt, entries: entries as StoredList<Kind>['entries'] };
}

/** Leaves nothing of the list before. */
export async function writeList(
  vault: VaultTransaction,
  head: RoutineRecord,
  { kind, scope, items }: Required<Pick<RoutineQueueSnapshot, 'kind' | 'scope' | 'items'>>,
): Promise<void> {
  const listKey = routineQueueKey(kind, scope);
  const before = ownRoutineRecord<RoutineQueueSnapshot>(await vault.get(listKey), head);
  const texts = jsonParts(items);
  const parts = texts.length > 1 ? texts.length : 0;
  const list: RoutineQueueSnapshot = { ...head, kind, scope, ...(parts > 0 ? { parts } : { items }) };
  await Promise.all([
    vault.put(listKey, list),
    ...partKeys(listKey, Math.max(parts, before?.parts ?? 0)).map((key, part) =>
      vault.putJson(key, part < parts ? `{"items":${texts[part]}}` : 'null'),
    ),
  ]);
}
