import { type ExecutionRights, executionActionFlags } from '../access/executionAccess';
import type { ExecutionStatus } from '../records/executionRecords';

interface Filling {
  isEditable: boolean;
  /** Finished on this phone already. */
  isFrozen: boolean;
  /** Anything was entered, saved or not. */
  hasInput: boolean;
}

/** Whether the screen offers to finish. What was only planned is started and finished in one go. */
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
