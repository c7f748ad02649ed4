import type { BatchFailure, BatchResult } from '../../../../form/records/planningRecords';
import { type BatchPlan, buildBatchRequest } from './batchPlan';
import { validateBatchOnServer } from './batchRequests';

/**
 * Finds all targets that have failed. If the server's response names only some, the batch is validated without these,
 * which names further ones, and so on.
 */
export async function findBatchFailures(
  plan: BatchPlan,
  { total_falhas, falhas }: Pick<BatchResult, 'total_falhas' | 'falhas'>,
  check = validateBatchOnServer,
): Promise<BatchFailure[]> {
  let found = falhas;
  while (found.length < total_falhas) {
    const others = await check(buildBatchRequest(withoutFailedTargets(plan, found))).catch(() => null);
    if (!others || others.falhas.length === 0) break;
    // more failures than were missing: the validation also refuses targets whose execution was just created
    if (Math.max(others.total_falhas, others.falhas.length) > total_falhas - found.length) break;
    found = [...found, ...others.falhas];
  }
  return found;
}

function withoutFailedTargets({ targets, capture, ...plan }: BatchPlan, failures: BatchFailure[]): BatchPlan {
  const ids = failures.flatMap(({ alvo_id }) => alvo_id.toLowerCase() || []);
  return {
    ...plan,
    targets: targets.filter(({ id }) => !ids.includes(id.toLowerCase())),
    capture: capture && { ...capture, excludedIds: [...capture.excludedIds, ...ids] },
  };
}
