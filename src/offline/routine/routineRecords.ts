/** The worker's lists as the phone keeps them: the server's last answers, word for word. */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { ReviewRoutineRow, RoutineRow } from '../../form/records/executionRecords';
import type { NativeScope } from '../../native/tovalinOffline';
import { isOwnRecord } from '../vault/transactions/offlineScope';

export type RoutineKind = 'execucoes' | 'revisoes';

export interface RoutineScopes {
  allowed: RoutineScope[];
  hasSubordinates: boolean;
}

export interface RoutineRecord extends NativeScope {
  schemaVersion: 1;
  updatedAt: string;
}

export interface RoutineSnapshotMeta extends RoutineRecord {
  scopes: RoutineScopes | null;
  /** What the Portal calls things: for other versions of the app, which look for it only here. */
  nomenclaturas?: object | null;
}

export interface RoutineQueueSnapshot extends RoutineRecord {
  scope: RoutineScope;
  kind: RoutineKind;
  items?: RoutineItems[RoutineKind];
  /** In place of `items`: how many entries hold the rows of a list that is too long for this one. */
  parts?: number;
}

export interface RoutineItems {
  execucoes: RoutineRow[];
  revisoes: ReviewRoutineRow[];
}

export const ROUTINE_SCOPES: readonly RoutineScope[] = ['PROPRIAS', 'EQUIPE'];
export const ROUTINE_META_KEY = 'routine:v1:meta';
export const ROUTINE_AUTO_PREPARATION_KEY = 'routine:v1:auto-preparation';
export const routineQueueKey = (kind: RoutineKind, scope: RoutineScope) => `routine:v1:${kind}:${scope}`;

/** Everybody sees their own work; the team's only those who have one. */
export function normalizeRoutineScopes(scopes: Partial<Record<keyof RoutineScopes, unknown>>): RoutineScopes {
  const given = Array.isArray(scopes.allowed)
    ? scopes.allowed.filter((scope) => scope && typeof scope === 'string')
    : [];
  const allowed: RoutineScope[] = given.includes('PROPRIAS') ? given : ['PROPRIAS', ...given];
  return { allowed, hasSubordinates: scopes.hasSubordinates === true && allowed.includes('EQUIPE') };
}

/** Null for a record of somebody else, or none. */
export function ownRoutineRecord<Stored extends NativeScope>(
  record: unknown,
  identity: NativeScope,
): Stored | null {
  return isOwnRecord(record, identity) ? (record as unknown as Stored) : null;
}
