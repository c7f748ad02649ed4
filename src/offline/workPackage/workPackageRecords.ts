/** Vault records of the work package: one index of all open executions, and one item for each of them. */
import { type ExecutionStructure, type RoutineRow, routineRow } from '../../form/records/executionRecords';
import type { OfflineBinding } from '../../form/records/uploadRecords';
import type { OperationalState, WorkPackageItem } from '../../form/records/workPackageRecords';
import { canonicalJson } from '../../text/data/canonicalJson';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { isRecord } from '../../text/data/records';
import { parse } from '../../text/data/schema';
import { isRecordOfUser, type ScopeEnvelope } from '../localFirst/records/envelope';
import { bindingScopeTuple } from '../localFirst/records/keys';

export const MAX_INDEX_ROWS = 1000;

export interface WorkIndexRow {
  id: string;
  /** Version of the item on the phone. */
  version: string;
  /** Why the worker can't go on with the phone's copy. */
  conflict: string | null;
  /** Whether to retry the preparation, as it failed for a temporary reason. */
  retry_preparation?: boolean;
}

export interface WorkIndex extends ScopeEnvelope<'tovalin.mobile.work-index'> {
  manifest_hash: string | null;
  /** Whether the phone holds all open executions of the worker. */
  complete: boolean;
  rows: WorkIndexRow[];
  notification_view?: unknown;
}

export interface WorkItem extends ScopeEnvelope<'tovalin.mobile.work-item'> {
  id: string;
  entry_version: string;
  status: WorkPackageItem['status'];
  routine: RoutineRow;
  operational: OperationalState;
  snapshot_ref?: string;
  received_at: string;
  conflict: string | null;
  /** Why the execution can't be filled without a connection, only read. */
  eligibility_code: string | null;
  /** Missing if the execution can be filled: then its other vault records contain the structure. */
  structure?: ExecutionStructure;
  review_context?: unknown;
  preparation_failed?: true;
}

export function parseWorkIndex(record: unknown, binding: OfflineBinding): WorkIndex {
  if (record == null) {
    const scope = bindingScopeTuple(binding);
    return {
      kind: 'tovalin.mobile.work-index',
      version: 1,
      scope,
      manifest_hash: null,
      complete: false,
      rows: [],
    };
  }
  const isSound =
    isRecordOfUser<WorkIndex>(record, 'tovalin.mobile.work-index', binding) &&
    Array.isArray(record.rows) &&
    record.rows.length <= MAX_INDEX_ROWS &&
    record.rows.every(isValidWorkIndexRow) &&
    new Set(record.rows.map((row) => row.id)).size === record.rows.length;
  return isSound ? record : throwCoded('WORK_PACKAGE_LOCAL_INDEX_INVALID');
}

const isValidWorkIndexRow = (row: unknown) =>
  isRecord(row) &&
  isUuid(row.id) &&
  isSha256Hex(row.version) &&
  (row.conflict === null || typeof row.conflict === 'string') &&
  (row.retry_preparation === undefined || typeof row.retry_preparation === 'boolean');

/** Null unless the record is a valid item of this execution, in this version if one is given. */
export function parseWorkItem(
  record: unknown,
  binding: OfflineBinding,
  id: string,
  version?: string,
): WorkItem | null {
  const isOwn =
    isRecordOfUser<WorkItem>(record, 'tovalin.mobile.work-item', binding) &&
    record.id === id &&
    (version === undefined || record.entry_version === version);
  // older app versions stored the row as the server sent it
  const routine = isOwn && parse(routineRow, record.routine);
  return routine ? { ...record, routine } : null;
}

interface ItemRestriction {
  structure?: ExecutionStructure;
  conflict?: string;
  eligibilityCode?: string;
}

/** With a conflict or an eligibility code, the item can only be read, whatever the server says. */
export function buildWorkItem(
  item: WorkPackageItem,
  binding: OfflineBinding,
  { structure, conflict, eligibilityCode }: ItemRestriction = {},
): WorkItem {
  return {
    kind: 'tovalin.mobile.work-item',
    version: 1,
    scope: bindingScopeTuple(binding),
    id: item.id,
    entry_version: item.version,
    status: item.status,
    routine: item.routine,
    operational: conflict || eligibilityCode ? 'RECEIVED_ONLY' : item.operational.state,
    ...(item.snapshot_ref && { snapshot_ref: item.snapshot_ref }),
    received_at: new Date().toISOString(),
    conflict: conflict ?? null,
    eligibility_code: eligibilityCode ?? item.operational.code ?? null,
    ...(structure && { structure }),
    ...(item.review_context !== undefined && { review_context: item.review_context }),
  };
}

export const isSameWorkIndex = (a: WorkIndex, b: WorkIndex) =>
  a.rows.length === b.rows.length && canonicalJson(a) === canonicalJson(b);

/** Replaces rows with the same id in place, and appends new ones. */
export function updateWorkIndexRows(index: WorkIndex, rows: readonly WorkIndexRow[]): WorkIndex {
  const renewed = new Map([...index.rows, ...rows].map((row) => [row.id, row]));
  return { ...index, rows: [...renewed.values()] };
}

export const removeWorkIndexRows = (index: WorkIndex, ids: ReadonlySet<string>): WorkIndex => ({
  ...index,
  rows: index.rows.filter(({ id }) => !ids.has(id)),
});

/**
 * Removes rows that the server no longer lists and that aren't in conflict, until the index fits. Null if it still
 * doesn't: an index that is too long couldn't be read again.
 */
export function trimWorkIndexToLimit(index: WorkIndex, named: ReadonlySet<string>): WorkIndex | null {
  let surplus = index.rows.length - MAX_INDEX_ROWS;
  if (surplus <= 0) return index;
  const rows = index.rows.filter(({ id, conflict }) => {
    const isRemoved = surplus > 0 && conflict === null && !named.has(id);
    if (isRemoved) surplus -= 1;
    return !isRemoved;
  });
  return surplus > 0 ? null : { ...index, rows };
}
