/** Vault records of the worker's lists, as the server sent them last. */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import {
  type ReviewRoutineRow,
  type RoutineRow,
  type RoutineScopes,
  reviewRoutineRow,
  routineRow,
} from '../../form/records/executionRecords';
import type { NativeScope } from '../../native/tovalinOffline';
import { parse, type Schema } from '../../text/data/schema';
import { isRecordOwnedBy } from '../vault/transactions/offlineScope';

export interface RoutineRows {
  execucoes: RoutineRow;
  revisoes: ReviewRoutineRow;
}

export type RoutineKind = keyof RoutineRows;

export const routineRows: { [Kind in RoutineKind]: Schema<RoutineRows[Kind]> } = {
  execucoes: routineRow,
  revisoes: reviewRoutineRow,
};

export interface RoutineRecord extends NativeScope {
  schemaVersion: 1;
  updatedAt: string;
}

export interface RoutineSnapshotMeta extends RoutineRecord {
  scopes: RoutineScopes | null;
  /** The Portal's own terms. Other versions of the app on this phone look for them only here. */
  nomenclaturas: object | null;
}

export interface RoutineQueueSnapshot extends RoutineRecord {
  scope: RoutineScope;
  kind: RoutineKind;
  items?: RoutineRows[RoutineKind][];
  /** Number of vault entries that hold the rows. Replaces `items` if the list is too long for one entry. */
  parts?: number;
}

export const ROUTINE_SCOPES: readonly RoutineScope[] = ['PROPRIAS', 'EQUIPE'];
export const ROUTINE_META_KEY = 'routine:v1:meta';
export const ROUTINE_AUTO_PREPARATION_KEY = 'routine:v1:auto-preparation';
export const routineQueueKey = (kind: RoutineKind, scope: RoutineScope) => `routine:v1:${kind}:${scope}`;

/** Null if there is no such record, or if it belongs to another user. */
export function parseRecordIfOwnedBy<Stored>(
  description: Schema<Stored>,
  stored: unknown,
  owner: NativeScope,
): Stored | null {
  return isRecordOwnedBy(stored, owner) ? (parse(description, stored) ?? null) : null;
}
