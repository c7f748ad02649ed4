/** Query keys of the worker's lists. */
import type { RoutineScope } from '../../../form/executionLists/routineParameters';
import { cacheKeys } from '../../core/cacheKeys';

/** Part of each query key, so that no other user, Portal or session gets this data from the cache. */
export interface RoutineReader {
  userId: string;
  portalId: string;
  sessionKey: string;
}

const askedBy = ({ userId, portalId, sessionKey }: RoutineReader, last: string) =>
  [userId, portalId, sessionKey, last] as const;

export const routineKeys = {
  scope: (reader: RoutineReader, authSignature: string) => [
    ...cacheKeys.routineScope,
    ...askedBy(reader, authSignature),
  ],
  executions: (reader: RoutineReader, scope: RoutineScope) => [
    ...cacheKeys.routine,
    ...askedBy(reader, scope),
  ],
  reviews: (reader: RoutineReader, scope: RoutineScope) => [
    ...cacheKeys.routineReviews,
    ...askedBy(reader, scope),
  ],
  workIndex: (reader: RoutineReader, scope: RoutineScope) => [
    ...cacheKeys.routineWorkIndex,
    ...askedBy(reader, scope),
  ],
};

/** Query keys of data that is read from the phone's storage. */
export const localKeys = {
  progress: (reader: RoutineReader, scope: RoutineScope) => [
    'my-routine-progress',
    ...askedBy(reader, scope),
  ],
  created: (reader: RoutineReader) => ['my-routine-created', ...askedBy(reader, 'phone')],
  evidence: (reader: RoutineReader) => ['my-routine-evidence', ...askedBy(reader, 'phone')],
};
