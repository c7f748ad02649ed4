/** Indexes of a user's executions on this phone: queued, active, discarded and finished ones. */
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord } from '../../../text/data/records';
import { isRecordOfUser, type ScopeEnvelope } from './envelope';
import { bindingScopeTuple } from './keys';

/** Finished executions in the order in which they are sent. */
export interface QueueRecord extends ScopeEnvelope<'tovalin.localfirst.queue'> {
  ids: string[];
}

/** Executions that the worker has begun, or whose result the worker should see. */
export interface ActiveIndex extends ScopeEnvelope<'tovalin.localfirst.active-index'> {
  ids: string[];
}

export interface DiscardIndex extends ScopeEnvelope<'tovalin.localfirst.discard-index'> {
  ids: string[];
}

/** Executions that were finished on this phone, in the order of finishing. */
export interface FinishedIndex extends ScopeEnvelope<'tovalin.localfirst.finished-index'> {
  next: number;
  rows: { id: string; sequence: number }[];
}

type IdList = QueueRecord | ActiveIndex | DiscardIndex;

const areUniqueUuids = (ids: unknown): ids is string[] =>
  Array.isArray(ids) && ids.every(isUuid) && new Set(ids).size === ids.length;

/** Returns an empty list if nothing is stored yet, and null if the stored record is invalid. */
function parseExecutionIdList<List extends IdList>(
  record: unknown,
  kind: List['kind'],
  binding: OfflineBinding,
): List | null {
  if (record == null)
    return { kind, version: 1, scope: bindingScopeTuple(binding), ids: [] as string[] } as List;
  return isRecordOfUser<List>(record, kind, binding) && areUniqueUuids(record.ids) ? record : null;
}

export function parseExecutionQueue(record: unknown, binding: OfflineBinding): QueueRecord {
  return (
    parseExecutionIdList<QueueRecord>(record, 'tovalin.localfirst.queue', binding) ??
    throwCoded('LOCALFIRST_QUEUE_INVALID')
  );
}

export function parseDiscardedIndex(record: unknown, binding: OfflineBinding): DiscardIndex {
  return (
    parseExecutionIdList<DiscardIndex>(record, 'tovalin.localfirst.discard-index', binding) ??
    throwCoded('LOCALFIRST_DISCARD_INDEX_INVALID')
  );
}

/** Returns null for a damaged index. Callers can continue, as the index can be rebuilt from the executions' records. */
export function readActiveIndex(record: unknown, binding: OfflineBinding): ActiveIndex | null {
  return parseExecutionIdList<ActiveIndex>(record, 'tovalin.localfirst.active-index', binding);
}

export function loadFinishedIndex(record: unknown, binding: OfflineBinding): FinishedIndex {
  if (record == null) {
    const scope = bindingScopeTuple(binding);
    return { kind: 'tovalin.localfirst.finished-index', version: 1, scope, next: 1, rows: [] };
  }
  const isValid =
    isRecordOfUser<FinishedIndex>(record, 'tovalin.localfirst.finished-index', binding) &&
    hasValidFinishedRows(record);
  return isValid ? record : throwCoded('LOCALFIRST_FINISHED_INDEX_INVALID');
}

function hasValidFinishedRows({ next, rows }: FinishedIndex): boolean {
  const isSequence = (value: unknown) => Number.isSafeInteger(value) && Number(value) >= 1;
  return (
    isSequence(next) &&
    Array.isArray(rows) &&
    rows.every((row) => isRecord(row) && isSequence(row.sequence) && row.sequence < next) &&
    areUniqueUuids(rows.map((row) => row.id)) &&
    new Set(rows.map((row) => row.sequence)).size === rows.length
  );
}

export function addIdToList<List extends IdList>(list: List, id: string): List {
  return list.ids.includes(id) ? list : { ...list, ids: [...list.ids, id] };
}

export function removeIdFromList<List extends IdList>(list: List, id: string): List {
  return list.ids.includes(id) ? { ...list, ids: list.ids.filter((other) => other !== id) } : list;
}

/** Adds queued executions that are missing from the index, in the order of the queue. */
export function addQueuedToFinishedIndex(index: FinishedIndex, queue: QueueRecord): FinishedIndex {
  const known = new Set(index.rows.map((row) => row.id));
  const missing = queue.ids.filter((id) => !known.has(id));
  if (missing.length === 0) return index;
  const added = missing.map((id, place) => ({ id, sequence: index.next + place }));
  return { ...index, next: index.next + added.length, rows: [...index.rows, ...added] };
}
