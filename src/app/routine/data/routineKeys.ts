/** Query keys of the worker's lists. */
import type { RoutineScope } from '../../../form/executionLists/routineParameters';
import { cacheKeys } from '../../core/cacheKeys';

/** Part of each query key, so that no other user, Portal or session gets this data from the cache. */
export interface RoutineSession {
  userId: string;
  portalId: string;
  sessionKey: string;
}

const buildSessionQueryKey = ({ userId, portalId, sessionKey }: RoutineSession, last: string) =>
  [userId, portalId, sessionKey, last] as const;

export const routineKeys = {
  scope: (session: RoutineSession, authSignature: string) => [
    ...cacheKeys.routineScope,
    ...buildSessionQueryKey(session, authSignature),
  ],
  executions: (session: RoutineSession, scope: RoutineScope) => [
    ...cacheKeys.routine,
    ...buildSessionQueryKey(session, scope),
  ],
  reviews: (session: RoutineSession, scope: RoutineScope) => [
    ...cacheKeys.routineReviews,
    ...buildSessionQueryKey(session, scope),
  ],
  workIndex: (session: RoutineSession, scope: RoutineScope) => [
    ...cacheKeys.routineWorkIndex,
    ...buildSessionQueryKey(session, scope),
  ],
};

/** Query keys of data that is read from the phone's storage. */
export const localWorkKeys = {
  progress: (session: RoutineSession, scope: RoutineScope) => [
    'my-routine-progress',
    ...buildSessionQueryKey(session, scope),
  ],
  created: (session: RoutineSession) => ['my-routine-created', ...buildSessionQueryKey(session, 'phone')],
  evidence: (session: RoutineSession) => ['my-routine-evidence', ...buildSessionQueryKey(session, 'phone')],
};
