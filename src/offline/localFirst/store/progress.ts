import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { type ExecutionProgress, progressOf } from '../records/progress';
import type { StoreTransaction } from './transaction';

/** With the form that the execution was prepared with, by which its images are found. */
export interface HeldProgress extends ExecutionProgress {
  snapshotDigest: string;
}

/** How far each of these executions has come. Those that the phone doesn't hold, or can't read, are left out. */
export async function batchProgress(
  tx: StoreTransaction,
  executionIds: readonly string[],
): Promise<Record<string, HeldProgress>> {
  if (!executionIds.every(isUuid)) throwCoded('LOCALFIRST_EXECUTION_INVALID');
  const entries = executionIds.map(async (id) => {
    const head = await (await tx.forExecution(id)).readableHead();
    return head ? [[id, { ...progressOf(head), snapshotDigest: head.binding.snapshotDigest }]] : [];
  });
  return Object.fromEntries((await Promise.all(entries)).flat());
}
