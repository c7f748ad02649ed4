/** Decides whether a tab shows a spinner or an error in place of its list. */
import { RoutineOfflineError } from '../../../../offline/routine/routinePermission';

interface ListQuery {
  data: unknown;
  error: Error | null;
  /** There is neither a response nor an error yet. */
  isPending: boolean;
}

export type TabPlaceholder =
  | { kind: 'listLoading' }
  | { kind: 'listFailed'; failure: Error }
  /** The progress on this phone is still being read. */
  | { kind: 'phoneLoading' }
  | { kind: 'phoneFailed'; needsUnlock: boolean };

interface LocalWorkStatus {
  isLocalWorkPending: boolean;
  failure: RoutineOfflineError | null;
  queueRows: readonly unknown[];
}

export const needsVaultUnlock = (failure: unknown) =>
  failure instanceof RoutineOfflineError && failure.unlockRequired;

/** If the send queue has entries, they are shown even if the list can't be loaded. */
export function getExecutionsTabPlaceholder(
  list: ListQuery,
  localWork: LocalWorkStatus,
): TabPlaceholder | null {
  const placeholder = localWork.queueRows.length > 0 ? null : getListTabPlaceholder(list);
  if (placeholder) return placeholder;
  // the list's own error already asks the user to unlock the vault
  if (list.data === undefined && needsVaultUnlock(list.error)) return null;
  if (localWork.isLocalWorkPending) return { kind: 'phoneLoading' };
  return localWork.failure && { kind: 'phoneFailed', needsUnlock: localWork.failure.unlockRequired };
}

export function getListTabPlaceholder({ data, error, isPending }: ListQuery): TabPlaceholder | null {
  if (data !== undefined) return null;
  if (isPending) return { kind: 'listLoading' };
  return error && { kind: 'listFailed', failure: error };
}
