import type { FormQuestion } from '../../../form/records/formRecords';
import type { DbFirstReceipt, DbFirstRequest } from '../../../form/records/uploadRecords';

/** A receipt during its validation: the members may have any value. */
export interface UncheckedReceipt {
  receipt: { [Name in keyof DbFirstReceipt]?: unknown };
  finalization: Record<string, unknown>;
  counts: Record<string, unknown>;
  /** Null for version 1, which has no media. */
  mediaCounts: Record<string, unknown> | null;
  request: DbFirstRequest;
  /** The questions with which the execution was prepared. */
  questions: FormQuestion[];
}
