import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { type ExecutionProgress, toExecutionProgress } from '../records/progress';
import type { StoreTransaction } from './transaction';

/** Progress with the digest of the execution's form, by which its images are found. */
export interface StoredProgress extends ExecutionProgress {
  snapshotDigest: string;
}

/** Progress by execution id. Executions that the phone doesn't hold or can't read are left out. */
export async function batchProgress(
  tx: StoreTransaction,
  executionIds: readonly string[],
): Promise<Record<string, StoredProgress>> {
  if (!executionIds.every(isUuid)) throwCoded('LOCALFIRST_EXECUTION_INVALID');
  const entries = executionIds.map(async (id) => {
    const head = await (await tx.forExecution(id)).findReadableExecutionHead();
    return head ? [[id, { ...toExecutionProgress(head), snapshotDigest: head.binding.snapshotDigest }]] : [];
  });
  return Object.fromEntries((await Promise.all(entries)).flat());
}
