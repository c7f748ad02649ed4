/** Where the query cache keeps the worker's lists. Other modules name only the first part, for all of them. */
import type { QueryClient } from '@tanstack/react-query';
import type { RoutineScope } from '../../../form/executionLists/routineParameters';

/** Whoever looks at the lists: another person, Portal or sign-in finds none of these answers. */
export interface RoutineReader {
  userId: string;
  portalId: string;
  sessionKey: string;
}

const keyOf = (name: string, { userId, portalId, sessionKey }: RoutineReader, last: string) =>
  [name, userId, portalId, sessionKey, last] as const;

export const routineKeys = {
  scope: (reader: RoutineReader, authSignature: string) => keyOf('my-routine-scope', reader, authSignature),
  executions: (reader: RoutineReader, scope: RoutineScope) => keyOf('my-routine', reader, scope),
  reviews: (reader: RoutineReader, scope: RoutineScope) => keyOf('my-routine-reviews', reader, scope),
  /** Which revision of the phone's work index the executions were read from. */
  workIndex: (reader: RoutineReader, scope: RoutineScope) => keyOf('my-routine-work-index', reader, scope),
};

/** What only this phone knows. */
export const localKeys = {
  progress: (reader: RoutineReader, scope: RoutineScope) => keyOf('my-routine-progress', reader, scope),
  created: (reader: RoutineReader) => keyOf('my-routine-created', reader, 'phone'),
};

/** After local work was given up, and after a download. */
export async function renewExecutionLists(cache: QueryClient): Promise<void> {
  await renew(cache, ['my-routine', 'my-routine-work-index']);
}

/** Reads what is shown again. Fails with the first list that can't be read, when whoever asked wants to know. */
export async function renewRoutine(cache: QueryClient, throwOnError = false): Promise<void> {
  await renew(cache, ['my-routine-scope', 'my-routine', 'my-routine-reviews'], throwOnError);
}

async function renew(cache: QueryClient, names: string[], throwOnError = false): Promise<void> {
  await Promise.all(names.map((name) => cache.invalidateQueries({ queryKey: [name] }, { throwOnError })));
}
