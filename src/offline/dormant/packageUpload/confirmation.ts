/**
 * Vault records of the former upload protocol, which sends each execution as a whole. It must not confirm an execution
 * that the current protocol has ever sent, as the server would count that execution twice.
 */
import type { LocalFirstState } from '../../../form/localFirstState';
import type { LocalPackage } from '../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { type PackageReceipt, validatePackageReceipt } from '../../localFirst/earlierBuilds/packageReceipt';
import type { HeadRecord } from '../../localFirst/records/head';
import { removeIdFromList } from '../../localFirst/records/scopeIndexes';
import { readFinishedPackage } from '../../localFirst/store/sending/localPackage';
import type { StoreTransaction } from '../../localFirst/store/transaction';

const SENDABLE_STATES: readonly LocalFirstState[] = [
  'AGUARDANDO_SINCRONIZACAO',
  'SINCRONIZANDO',
  'ERRO_RECUPERAVEL',
];

export async function readQueuedPackage(tx: StoreTransaction): Promise<LocalPackage> {
  const head = await tx.readExecutionHead();
  const isFinished = [...SENDABLE_STATES, 'CONFLITO', 'CONFIRMADA_SERVIDOR'].includes(head.state);
  return isFinished ? readFinishedPackage(tx, head) : throwCoded('LOCALFIRST_NOT_FINALIZED');
}

export async function markSending(tx: StoreTransaction): Promise<void> {
  const head = await tx.readExecutionHead();
  if (!SENDABLE_STATES.includes(head.state)) throwCoded('LOCALFIRST_NOT_SENDABLE');
  tx.put(tx.keys.head, { ...head, state: 'SINCRONIZANDO', error: null } satisfies HeadRecord);
}

/**
 * Stores the server's receipt, which may arrive twice. Only a `recovered` receipt, fetched after a lost response, may
 * end a conflict.
 */
export async function confirm(
  tx: StoreTransaction,
  received: unknown,
  { recovered = false } = {},
): Promise<PackageReceipt> {
  const { keys, binding } = tx;
  const head = await tx.readExecutionHead();
  if (head.version === 2) throwCoded('DBFIRST_POLICY_LOCKED');
  const isAwaited =
    [...SENDABLE_STATES, 'CONFIRMADA_SERVIDOR'].includes(head.state) ||
    (recovered && head.state === 'CONFLITO');
  if (!isAwaited) throwCoded('LOCALFIRST_NOT_SENDABLE');
  const receipt = validatePackageReceipt(received, head, await readFinishedPackage(tx, head));

  const receiptKey = `${keys.packet}:receipt`;
  if (head.state === 'CONFIRMADA_SERVIDOR') {
    const isSame = sameJsonContent(await tx.get(receiptKey), receipt);
    return isSame ? receipt : throwCoded('LOCALFIRST_RECEIPT_CHANGED');
  }
  tx.put(keys.head, { ...head, state: 'CONFIRMADA_SERVIDOR', error: null } satisfies HeadRecord);
  tx.put(receiptKey, receipt);
  tx.put(keys.queue, removeIdFromList(await tx.readExecutionQueue(), binding.executionId));
  await tx.addExecutionToActiveIndex();
  return receipt;
}
