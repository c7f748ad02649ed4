/**
 * Remembers which executions of a worker's list were already seen or announced on this phone, so that only new ones are
 * announced. There is one record for each user, Portal and server, which is kept after a sign-out. The first list
 * announces nothing, even if push messages came before it.
 */
import { isRecord } from '../../text/data/records';
import { readLocalValue, writeLocalValue } from './localValues';

interface SeenExecutions {
  /** False until the first list was read. Before that, all ids come from push messages. */
  initialized: boolean;
  /** Ids of the last list, and of push messages since. */
  knownIds: string[];
  /** Executions that the worker has created here without a connection. */
  ownServerIds: string[];
  notifiedIds: string[];
}

/** Maximum number of ids that are no longer in the list. Those in the list are always stored. */
const MAX_REMEMBERED = 1500;

const seenExecutionsKey = (contextKey: string) => `tovalin_notif_baseline_v1:${contextKey}`;

export function normaliseIds(values: unknown): string[] {
  if (!Array.isArray(values)) return [];
  const ids = values.map((value) => (typeof value === 'string' ? value.trim() : '')).filter(Boolean);
  return [...new Set(ids)];
}

function readSeenExecutions(contextKey: string): SeenExecutions {
  const stored = parseJsonRecord(readLocalValue(seenExecutionsKey(contextKey)));
  return {
    initialized: stored.version === 1 && stored.initialized === true && Array.isArray(stored.knownIds),
    knownIds: normaliseIds(stored.knownIds),
    ownServerIds: normaliseIds(stored.ownServerIds),
    notifiedIds: normaliseIds(stored.notifiedIds),
  };
}

function parseJsonRecord(text: string | null): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(text ?? '');
    return isRecord(stored) ? stored : {};
  } catch {
    return {};
  }
}

function writeSeenExecutions(contextKey: string, seen: SeenExecutions): void {
  const stored = {
    version: 1,
    ...seen,
    ownServerIds: seen.ownServerIds.slice(-MAX_REMEMBERED),
    notifiedIds: seen.notifiedIds.slice(-MAX_REMEMBERED),
    updatedAt: new Date().toISOString(),
  };
  writeLocalValue(seenExecutionsKey(contextKey), JSON.stringify(stored));
}

/** Call for executions in a push message, so that they aren't announced again. */
export function recordNotifiedExecutions(contextKey: string, ids: string[]): void {
  if (ids.length === 0) return;
  const seen = readSeenExecutions(contextKey);
  writeSeenExecutions(contextKey, {
    ...seen,
    knownIds: normaliseIds([...seen.knownIds, ...ids]),
    notifiedIds: normaliseIds([...seen.notifiedIds, ...ids]),
  });
}

/** Returns the executions that the user doesn't know yet, and marks them as announced. */
export function findAndMarkNewExecutions(
  contextKey: string,
  routineIds: string[],
  createdHere: string[],
): string[] {
  const seen = readSeenExecutions(contextKey);
  const ownServerIds = normaliseIds([...seen.ownServerIds, ...createdHere]);
  const heardOf = new Set([...seen.knownIds, ...ownServerIds, ...seen.notifiedIds]);
  const newIds = seen.initialized ? routineIds.filter((id) => !heardOf.has(id)) : [];
  writeSeenExecutions(contextKey, {
    initialized: true,
    knownIds: routineIds,
    ownServerIds,
    notifiedIds: normaliseIds([...seen.notifiedIds, ...newIds]),
  });
  return newIds;
}
