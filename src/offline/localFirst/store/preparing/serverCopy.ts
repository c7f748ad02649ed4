/**
 * Handles open executions that the server doesn't offer for filling on this phone, or not any more: they were begun in
 * a browser or by a draft from this phone, or need a correction. The phone's copy decides what happens.
 */
import { isAcceptedByServer } from '../../../../form/localFirstState';
import type { ExecutionStructure } from '../../../../form/records/executionRecords';
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { endingCode, isTerminalConflict } from '../../records/errorCodes';
import { normalizeAssignment } from '../../records/preparationContext';
import { markPackageConflict } from '../failures';
import type { StoreTransaction } from '../transaction';
import { isUntouched, removeDrafted, removeProcessed, retirePristine } from '../withdrawal';
import { reopen } from './preparation';

type ServerCopy = Pick<ExecutionStructure, 'execution'>;

/**
 * Whether the worker can go on with the answers on this phone: the execution is open, and has the same form, target and
 * worker.
 */
export async function goesOnHere(tx: StoreTransaction, { execution }: ServerCopy): Promise<boolean> {
  const head = await tx.findHead();
  const isOver = !head || isAcceptedByServer(head) || isTerminalConflict(head.state, head.error);
  if (isOver || !['PENDENTE', 'EM_ANDAMENTO'].includes(execution.status)) return false;
  if (await isUntouched(tx, head)) return false;
  const { plan, structure } = await tx.prepared(head);
  return (
    sameJsonContent(execution.formulario_snapshot, plan.snapshot) &&
    sameJsonContent(normalizeAssignment(execution), normalizeAssignment(structure.execution))
  );
}

export interface Settlement {
  /** The phone's copy was removed, or stays to be filled or sent, or stays as a conflict with this code. */
  outcome: 'GONE' | 'STAYS' | { conflict: string };
  /** Media of the removed copy, whose bytes may still be on the phone. */
  mediaIds: string[];
}

/**
 * Runs in one transaction, as the receipt of an upload may arrive at the same time. `assertReopened` is described at
 * `removeProcessedCopy`.
 */
export async function settleWithServer(
  tx: StoreTransaction,
  server: ServerCopy,
  assertReopened: () => void,
): Promise<Settlement> {
  const head = await tx.findHead();
  const isWaiting = head?.package_id && !isAcceptedByServer(head);
  if (isWaiting || (await goesOnHere(tx, server))) {
    if (!isWaiting && head?.state === 'CONFLITO') await reopen(tx);
    return { outcome: 'STAYS', mediaIds: [] };
  }
  const mediaIds = (await removeProcessed(tx, assertReopened)) ?? (await removeDrafted(tx));
  if (mediaIds || (await retirePristine(tx))) return { outcome: 'GONE', mediaIds: mediaIds ?? [] };
  const conflict = endingCode(server.execution.status) ?? 'WORK_PACKAGE_STATUS_CHANGED';
  await markPackageConflict(tx, conflict);
  return { outcome: { conflict }, mediaIds: [] };
}
