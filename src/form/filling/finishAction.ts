import { type ExecutionRights, executionActionFlags } from '../access/executionAccess';
import type { ExecutionStatus } from '../records/executionRecords';

interface Filling {
  isEditable: boolean;
  /** The execution was already finished on this phone. */
  isFrozen: boolean;
  /** The worker has entered something, saved or not. */
  hasInput: boolean;
}

/** Whether the runner offers to finish. An execution that isn't started yet is started and finished in one step. */
export function isFinishActionAvailable(
  status: ExecutionStatus,
  rights: ExecutionRights,
  { isEditable, isFrozen, hasInput }: Filling,
): boolean {
  if (isFrozen) return false;
  const { canStart, canFinalize, canResubmit } = executionActionFlags(status, rights);
  const canDoAllAtOnce = canStart && rights.canRespond && rights.canFinalize;
  return canFinalize || canResubmit || (canDoAllAtOnce && isEditable && hasInput);
}
