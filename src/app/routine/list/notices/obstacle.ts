/** Decides whether a tab shows a spinner or an error in place of its list. */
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
  /** The progress on this phone is still being read. */
  | { kind: 'phoneLoading' }
  | { kind: 'phoneFailed'; needsUnlock: boolean };

interface Phone {
  isAwaited: boolean;
  failure: RoutineOfflineError | null;
  queueRows: readonly unknown[];
}

export const needsUnlock = (failure: unknown) =>
  failure instanceof RoutineOfflineError && failure.unlockRequired;

/** If the send queue has entries, they are shown even if the list can't be loaded. */
export function executionsObstacle(list: ListReading, phone: Phone): Obstacle | null {
  const obstacle = phone.queueRows.length > 0 ? null : listObstacle(list);
  if (obstacle) return obstacle;
  // the list's own error already asks the user to unlock the vault
  if (list.data === undefined && needsUnlock(list.error)) return null;
  if (phone.isAwaited) return { kind: 'phoneLoading' };
  return phone.failure && { kind: 'phoneFailed', needsUnlock: phone.failure.unlockRequired };
}

export function listObstacle({ data, error, isPending }: ListReading): Obstacle | null {
  if (data !== undefined) return null;
  if (isPending) return { kind: 'listLoading' };
  return error && { kind: 'listFailed', failure: error };
}
