/** Stores why an execution can't be filled or sent. The worker's answers stay unchanged. */
import { isAcceptedByServer } from '../../../form/localFirstState';
import { throwCoded } from '../../../text/data/codedErrors';
import type { Refusal } from '../../refusals';
import {
  isExecutionEndedErrorCode,
  shouldLeaveQueueOnError,
  WORK_PACKAGE_CONFLICT_CODES,
} from '../records/errorCodes';
import { addRefusalToHistory, type HeadRecord, withExecutionError } from '../records/head';
import { removeIdFromList } from '../records/scopeIndexes';
import { isExecutionUntouched, retirePristine } from './copyRemoval';
import { draftIds } from './reading';
import type { StoreTransaction } from './transaction';

/**
 * `isPermanent` means that retries fail until something is changed. After other failures, the next retry may succeed.
 */
export async function markFailure(
  tx: StoreTransaction,
  code: string,
  isPermanent: boolean,
  refusal?: Refusal | null,
): Promise<void> {
  const head = await tx.readExecutionHead();
  const isOpen = head.state === 'EM_PREENCHIMENTO_LOCAL' && !isPermanent;
  if (isOpen || isAcceptedByServer(head) || head.state === 'FINALIZADA_LOCALMENTE')
    throwCoded('LOCALFIRST_NOT_SENDABLE');
  tx.put(
    tx.keys.head,
    withExecutionError(head, isPermanent ? 'CONFLITO' : 'ERRO_RECUPERAVEL', code, refusal),
  );
  if (isPermanent && shouldLeaveQueueOnError(code)) {
    tx.put(tx.keys.queue, removeIdFromList(await tx.readExecutionQueue(), tx.binding.executionId));
  }
  await tx.addExecutionToActiveIndex();
}

/** Starts the backoff of a draft that the server refused or that is damaged. The worker can go on filling. */
export async function markDraftRefused(tx: StoreTransaction, status?: number): Promise<void> {
  const head = await tx.readExecutionHead();
  tx.put(tx.keys.head, { ...head, refused: addRefusalToHistory(head, status) } satisfies HeadRecord);
}

/**
 * Ends the backoff of executions that the server refused, so that the next sync sends them. Without `executionIds`,
 * ends it for all.
 */
export async function resetBackoff(tx: StoreTransaction, executionIds?: readonly string[]): Promise<void> {
  const held = new Set([...(await tx.readExecutionQueue()).ids, ...(await draftIds(tx))]);
  const asked = [...held].filter((id) => executionIds?.includes(id) ?? true);
  await updateRefusalsOfExecutions(tx, asked, () => undefined);
}

/**
 * Ends the backoff of refused executions that the server lists as this worker's: they may have been assigned to someone
 * else when they were refused. Each is retried only once while it stays listed. Returns the retried ids.
 */
export async function resetBackoffOfListedExecutions(
  tx: StoreTransaction,
  named: readonly string[],
): Promise<string[]> {
  const retriedIds: string[] = [];
  await updateRefusalsOfExecutions(tx, (await tx.readExecutionQueue()).ids, (refused, id) => {
    const isListed = named.includes(id);
    if (isListed === (refused.wasListed ?? false)) return refused;
    if (!isListed) return { ...refused, wasListed: false };
    retriedIds.push(id);
    return { ...refused, last: 0, wasListed: true };
  });
  return retriedIds;
}

type RefusalState = HeadRecord['refused'];

async function updateRefusalsOfExecutions(
  tx: StoreTransaction,
  executionIds: readonly string[],
  change: (refused: NonNullable<RefusalState>, executionId: string) => RefusalState,
): Promise<void> {
  for (const id of executionIds) {
    const own = await tx.forExecution(id);
    const head = (await own.get(own.keys.head)) as HeadRecord | null;
    const refused = head?.refused && change(head.refused, id);
    if (head && refused !== head.refused) own.put(own.keys.head, { ...head, refused } satisfies HeadRecord);
  }
}

/**
 * Blocks an execution that the worker may no longer fill. Returns false if the phone has no copy or the server has
 * accepted it.
 */
export async function block(tx: StoreTransaction, code: string): Promise<boolean> {
  const head = await tx.findExecutionHead();
  if (!head || isAcceptedByServer(head)) return false;
  // an execution without answers is removed instead: its conflict could never be resolved, and the next download
  // updates it
  if (!(await retirePristine(tx))) await markFailure(tx, code, true);
  return true;
}

/**
 * Marks an execution as a conflict if the server removed, changed or ended it. Returns false if there are no answers to
 * protect, or if the execution waits to be sent: the server may have received its finish already.
 */
export async function markPackageConflict(tx: StoreTransaction, code: string): Promise<boolean> {
  const head = await tx.findExecutionHead();
  if (!head || isAcceptedByServer(head) || head.package_id || (await isExecutionUntouched(tx, head)))
    return false;
  if (head.state === 'CONFLITO') {
    // why an execution ended is more precise than that it left the work package
    const isBetterKnown =
      isExecutionEndedErrorCode(code) && WORK_PACKAGE_CONFLICT_CODES.includes(head.error ?? '');
    if (isBetterKnown) tx.put(tx.keys.head, withExecutionError(head, 'CONFLITO', code));
    return isBetterKnown;
  }
  tx.put(tx.keys.head, withExecutionError(head, 'CONFLITO', code));
  await tx.addExecutionToActiveIndex();
  return true;
}
