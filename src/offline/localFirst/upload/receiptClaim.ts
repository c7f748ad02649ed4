import type { FormQuestion } from '../../../form/records/formRecords';
import type { DbFirstReceipt, DbFirstRequest } from '../../../form/records/uploadRecords';

/** A receipt under examination. Its members have their names, but may hold anything. */
export interface ReceiptClaim {
  receipt: { [Name in keyof DbFirstReceipt]?: unknown };
  finalization: Record<string, unknown>;
  counts: Record<string, unknown>;
  /** Null for a request of version 1, which knows no media. */
  mediaCounts: Record<string, unknown> | null;
  request: DbFirstRequest;
  /** Of the plan that the execution was prepared with. */
  questions: FormQuestion[];
}
