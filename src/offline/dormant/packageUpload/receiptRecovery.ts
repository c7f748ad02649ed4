/*
 * Reads the id of the stored package, asks the server for the receipt of that id, and stores the
 * receipt through the same `confirm` as a normal upload. The request runs between two
 * transactions, so `confirm` reads the head and package again and validates the receipt against
 * them.
 */
import { throwCoded } from '../../../text/data/codedErrors';
import { hasSameMemberValues } from '../../../text/data/records';
import type { StoreAccess } from '../../localFirst/runner/localWork';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { readReceipt } from '../../transports/packageTransports';
import { runExecutionTransaction } from '../runExecutionTransaction';
import { confirm, readQueuedPackage } from './confirmation';

/** Fetches the receipt of a package that the server has confirmed, but whose response was lost. */
export async function recoverOwnReceipt(
  job: StoreAccess,
  executionId: string,
  fetchReceipt: typeof readReceipt,
): Promise<void> {
  const { identity, vaultSession } = job;
  const { package_id } = await runExecutionTransaction(job, executionId, readQueuedPackage);
  const grant = await job.grant();
  const response = requireRecord(await fetchReceipt(executionId, package_id, grant, identity.serverId));
  vaultSession.assertCurrent();
  const isResult = hasSameMemberValues(response, { kind: 'tovalin.localfirst.receipt-result', version: 1 });
  if (!isResult) throwCoded('LOCALFIRST_RECEIPT_INVALID');
  // Without `recovered`, an execution in conflict would be refused with LOCALFIRST_NOT_SENDABLE.
  await runExecutionTransaction(job, executionId, (tx) => confirm(tx, response.receipt, { recovered: true }));
}
