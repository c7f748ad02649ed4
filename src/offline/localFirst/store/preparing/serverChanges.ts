/**
 * Handles open executions that the server doesn't offer for filling on this phone, as they were begun in a browser or
 * by a draft from this phone, or need a correction. What happens depends on the phone's copy.
 */
import { isAcceptedByServer } from '../../../../form/localFirstState';
import type { ExecutionStructure } from '../../../../form/records/executionRecords';
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { errorCodeForEndedStatus, isTerminalConflict } from '../../records/errorCodes';
import { normalizeAssignment } from '../../records/preparationContext';
import {
  isExecutionUntouched,
  removeFullySentExecutionCopy,
  removeProcessedExecutionCopy,
  retirePristine,
} from '../copyRemoval';
import { markPackageConflict } from '../failures';
import type { StoreTransaction } from '../transaction';
import { reopenExecutionForFilling } from './preparation';

type ServerExecution = Pick<ExecutionStructure, 'execution'>;

/**
 * Whether the worker can go on with the answers on this phone: the execution is open, and has the same form, target and
 * worker.
 */
export async function canContinueFilling(
  tx: StoreTransaction,
  { execution }: ServerExecution,
): Promise<boolean> {
  const head = await tx.findExecutionHead();
  const isOver = !head || isAcceptedByServer(head) || isTerminalConflict(head.state, head.error);
  if (isOver || !['PENDENTE', 'EM_ANDAMENTO'].includes(execution.status)) return false;
  if (await isExecutionUntouched(tx, head)) return false;
  const { plan, structure } = await tx.readPreparedRecord(head);
  return (
    sameJsonContent(execution.formulario_snapshot, plan.snapshot) &&
    sameJsonContent(normalizeAssignment(execution), normalizeAssignment(structure.execution))
  );
}

export interface CopyResolution {
  /** The phone's copy was removed, or stays to be filled or sent, or stays as a conflict with this code. */
  outcome: 'GONE' | 'STAYS' | { conflict: string };
  /** Media of the removed copy, whose bytes may still be on the phone. */
  mediaIds: string[];
}

/**
 * Runs in one transaction, as the receipt of an upload may arrive at the same time. `assertReopened` is described at
 * `removeProcessedExecutionCopy`.
 */
export async function updateExecutionCopyAfterServerChange(
  tx: StoreTransaction,
  server: ServerExecution,
  assertReopened: () => void,
): Promise<CopyResolution> {
  const head = await tx.findExecutionHead();
  const isWaiting = head?.package_id && !isAcceptedByServer(head);
  if (isWaiting || (await canContinueFilling(tx, server))) {
    if (!isWaiting && head?.state === 'CONFLITO') await reopenExecutionForFilling(tx);
    return { outcome: 'STAYS', mediaIds: [] };
  }
  const mediaIds =
    (await removeProcessedExecutionCopy(tx, assertReopened)) ?? (await removeFullySentExecutionCopy(tx));
  if (mediaIds || (await retirePristine(tx))) return { outcome: 'GONE', mediaIds: mediaIds ?? [] };
  const conflict = errorCodeForEndedStatus(server.execution.status) ?? 'WORK_PACKAGE_STATUS_CHANGED';
  await markPackageConflict(tx, conflict);
  return { outcome: { conflict }, mediaIds: [] };
}
