/**
 * Which executions of a worker's routine this phone has seen or announced before, so that only new ones are
 * announced. There is one record for each person, Portal and server; it outlives sign-outs. The first look at a
 * routine announces nothing, whatever push messages came before it.
 */
import { isRecord } from '../../text/data/records';
import { keepNote, readNote } from './deviceNotes';

interface SeenExecutions {
  /** False until the routine was looked at: then only messages have named executions. */
  initialized: boolean;
  /** The routine at the last look, and what messages have named since. */
  knownIds: string[];
  /** Created here without a connection: the worker knows of them. */
  ownServerIds: string[];
  notifiedIds: string[];
}

/** Of those that have left the routine; the routine itself is remembered whole. */
const MEMORY = 1500;

const storageKey = (contextKey: string) => `tovalin_notif_baseline_v1:${contextKey}`;

export function plainIds(values: unknown): string[] {
  if (!Array.isArray(values)) return [];
  const ids = values.map((value) => (typeof value === 'string' ? value.trim() : '')).filter(Boolean);
  return [...new Set(ids)];
}

function read(contextKey: string): SeenExecutions {
  const stored = parseJson(readNote(storageKey(contextKey)));
  return {
    initialized: stored.version === 1 && stored.initialized === true && Array.isArray(stored.knownIds),
    knownIds: plainIds(stored.knownIds),
    ownServerIds: plainIds(stored.ownServerIds),
    notifiedIds: plainIds(stored.notifiedIds),
  };
}

function parseJson(text: string | null): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(text ?? '');
    return isRecord(stored) ? stored : {};
  } catch {
    return {};
  }
}

function write(contextKey: string, seen: SeenExecutions): void {
  const stored = {
    version: 1,
    ...seen,
    ownServerIds: seen.ownServerIds.slice(-MEMORY),
    notifiedIds: seen.notifiedIds.slice(-MEMORY),
    updatedAt: new Date().toISOString(),
  };
  keepNote(storageKey(contextKey), JSON.stringify(stored));
}

/** What a push message has announced is not announced again. */
export function recordNotifiedExecutions(contextKey: string, ids: string[]): void {
  if (ids.length === 0) return;
  const seen = read(contextKey);
  write(contextKey, {
    ...seen,
    knownIds: plainIds([...seen.knownIds, ...ids]),
    notifiedIds: plainIds([...seen.notifiedIds, ...ids]),
  });
}

/** The executions of the routine that nobody here has heard of yet. From now on they count as announced. */
export function takeNewExecutions(contextKey: string, routineIds: string[], createdHere: string[]): string[] {
  const seen = read(contextKey);
  const ownServerIds = plainIds([...seen.ownServerIds, ...createdHere]);
  const heardOf = new Set([...seen.knownIds, ...ownServerIds, ...seen.notifiedIds]);
  const newIds = seen.initialized ? routineIds.filter((id) => !heardOf.has(id)) : [];
  write(contextKey, {
    initialized: true,
    knownIds: routineIds,
    ownServerIds,
    notifiedIds: plainIds([...seen.notifiedIds, ...newIds]),
  });
  return newIds;
}
