import type { AnswerPayload, ExecutionStatus, ScoreSummary } from '../../../form/records/executionRecords';
import type { HeadRecord } from '../records/head';
import { readFinishedPackage } from '../store/sending/localPackage';
import type { StoreTransaction } from '../store/transaction';
import { readAcceptedReconciliation } from './acceptedReconciliation';
import { validatePackageReceipt } from './packageReceipt';

/** The server's state of an execution that an earlier build has sent as a package, or has reconciled. */
export interface PackageConfirmation {
  execution_status: ExecutionStatus;
  resumo_pontuacao?: ScoreSummary | null;
  nota_final?: string | number | null;
  /** `payload` is set only after a reconciliation, when the server's answers may differ from the phone's. */
  answers: { question_id: string; response_id: string | null; payload?: AnswerPayload | null }[];
}

/** Null unless an earlier build has sent the execution and the server has confirmed it. */
export async function readPackageConfirmation(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<PackageConfirmation | null> {
  const { version, state, accepted_answered } = head;
  if (version !== 1 || (state !== 'CONFIRMADA_SERVIDOR' && accepted_answered === undefined)) return null;
  const accepted = await readAcceptedReconciliation(tx, head);
  if (accepted) return accepted;
  const receipt = await tx.get(`${tx.keys.packet}:receipt`);
  return receipt === null ? null : validatePackageReceipt(receipt, head, await readFinishedPackage(tx, head));
}
