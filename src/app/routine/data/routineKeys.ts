/** Query keys of the worker's lists. */
import type { RoutineScope } from '../../../form/executionLists/routineParameters';
import { cacheKeys } from '../../core/cacheKeys';

/** Part of each query key, so that no other user, Portal or session gets this data from the cache. */
export interface RoutineSession {
  userId: string;
  portalId: string;
  sessionKey: string;
}

const sessionKeyParts = ({ userId, portalId, sessionKey }: RoutineSession, last: string) =>
  [userId, portalId, sessionKey, last] as const;

export const routineKeys = {
  scope: (session: RoutineSession, authSignature: string) => [
    ...cacheKeys.routineScope,
    ...sessionKeyParts(session, authSignature),
  ],
  executions: (session: RoutineSession, scope: RoutineScope) => [
    ...cacheKeys.routine,
    ...sessionKeyParts(session, scope),
  ],
  reviews: (session: RoutineSession, scope: RoutineScope) => [
    ...cacheKeys.routineReviews,
    ...sessionKeyParts(session, scope),
  ],
  workIndex: (session: RoutineSession, scope: RoutineScope) => [
    ...cacheKeys.routineWorkIndex,
    ...sessionKeyParts(session, scope),
  ],
};

/** Query keys of data that is read from the phone's storage. */
export const localWorkKeys = {
  progress: (session: RoutineSession, scope: RoutineScope) => [
    'my-routine-progress',
    ...sessionKeyParts(session, scope),
  ],
  created: (session: RoutineSession) => ['my-routine-created', ...sessionKeyParts(session, 'phone')],
  evidence: (session: RoutineSession) => ['my-routine-evidence', ...sessionKeyParts(session, 'phone')],
};
