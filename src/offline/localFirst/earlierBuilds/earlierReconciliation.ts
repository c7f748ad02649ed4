/**
 * Earlier builds sent some finished executions as a reconciliation. If unconfirmed, they are now sent again, as an
 * upload.
 */
import type { LocalPackage } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord } from '../../../text/data/records';
import { isRecordOfExecution } from '../records/envelope';
import type { HeadRecord } from '../records/head';
import type { StoreTransaction } from '../store/transaction';

const APPLY_RECORD = 'tovalin.mobile.reconciliation-apply-record';

/** Whether the stored reconciliation doesn't belong to this finished execution. */
export function applyRecordMismatch(record: unknown, head: HeadRecord, packet: LocalPackage): boolean {
  const isOwn =
    isRecordOfExecution(record, APPLY_RECORD, head) &&
    isRecord(record) &&
    record.package_id === packet.package_id &&
    record.package_digest === head.package_digest &&
    isRecord(record.request) &&
    record.request.kind === 'tovalin.mobile.reconciliation-apply' &&
    record.request.version === 1 &&
    isUuid(record.request.operation_id);
  return !isOwn;
}

/**
 * Returns the operation id of a reconciliation that an earlier build sent. The upload reuses this id, so that the
 * server recognises the execution.
 */
export async function readReconciliationOperationId(
  tx: StoreTransaction,
  head: HeadRecord,
  packet: LocalPackage,
): Promise<string | undefined> {
  const record = await tx.get(tx.keys.recApply);
  if (record === null) return undefined;
  if (applyRecordMismatch(record, head, packet)) throwCoded('RECONCILIATION_APPLY_RECORD_INVALID');
  return (record as { request: { operation_id: string } }).request.operation_id;
}
