/** What keeps a whole tab from being shown. */
import { RoutineOfflineError } from '../../../../offline/routine/routinePermission';

interface ListReading {
  data: unknown;
  error: Error | null;
  /** Neither a response nor a failure yet. */
  isPending: boolean;
}

export type Obstacle =
  | { kind: 'listLoading' }
  | { kind: 'listFailed'; failure: Error }
  /** It isn't known yet how far the work on this phone has come. */
  | { kind: 'phoneLoading' }
  | { kind: 'phoneFailed'; needsUnlock: boolean };

interface Phone {
  isAwaited: boolean;
  failure: RoutineOfflineError | null;
  queueRows: readonly unknown[];
}

export const needsUnlock = (failure: unknown) =>
  failure instanceof RoutineOfflineError && failure.unlockRequired;

/** What waits on the phone to be sent is shown even while the list itself can't be read. */
export function executionsObstacle(list: ListReading, phone: Phone): Obstacle | null {
  const obstacle = phone.queueRows.length > 0 ? null : listObstacle(list);
  if (obstacle) return obstacle;
  // nothing more is read from a vault that the list has found closed
  if (list.data === undefined && needsUnlock(list.error)) return null;
  if (phone.isAwaited) return { kind: 'phoneLoading' };
  return phone.failure && { kind: 'phoneFailed', needsUnlock: phone.failure.unlockRequired };
}

export function listObstacle({ data, error, isPending }: ListReading): Obstacle | null {
  if (data !== undefined) return null;
  if (isPending) return { kind: 'listLoading' };
  return error && { kind: 'listFailed', failure: error };
}
