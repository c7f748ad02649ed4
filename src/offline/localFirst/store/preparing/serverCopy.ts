/**
 * The server has an execution of the worker's open, but doesn't offer it for filling here, or not any more: it was begun
 * at a desk, by a draft from this phone, or is to be corrected. What lies on the phone decides what that means.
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

/** Whether the worker can go on with what was entered here: it is still the same work, wherever it was begun. */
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
  /** The phone's copy is gone, or stays to be filled or sent; else it stays for a conflict of this code. */
  outcome: 'GONE' | 'STAYS' | { conflict: string };
  /** Whose bytes the phone may still hold. */
  mediaIds: string[];
}

/** In one step, as the receipt of what was sent may arrive meanwhile. `assertReopened` as for `removeProcessed`. */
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
