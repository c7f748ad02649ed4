import type { AnswerPayload, ExecutionStatus, ScoreSummary } from '../../../form/records/executionRecords';
import type { HeadRecord } from '../records/head';
import { requirePackage } from '../store/sending/localPackage';
import type { StoreTransaction } from '../store/transaction';
import { readAcceptedReconciliation } from './acceptedReconciliation';
import { requirePackageReceipt } from './packageReceipt';

/** What the server holds of an execution since it took its package, or what a reconciliation made of both. */
export interface PackageConfirmation {
  execution_status: ExecutionStatus;
  resumo_pontuacao?: ScoreSummary | null;
  nota_final?: string | number | null;
  /** With a payload only where the answers needn't be those of the phone any more. */
  answers: { question_id: string; response_id: string | null; payload?: AnswerPayload | null }[];
}

/** Null for an execution that the server hasn't confirmed in this way. */
export async function readConfirmation(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<PackageConfirmation | null> {
  const { version, state, accepted_answered } = head;
  if (version !== 1 || (state !== 'CONFIRMADA_SERVIDOR' && accepted_answered === undefined)) return null;
  const accepted = await readAcceptedReconciliation(tx, head);
  if (accepted) return accepted;
  const receipt = await tx.get(`${tx.keys.packet}:receipt`);
  return receipt === null ? null : requirePackageReceipt(receipt, head, await requirePackage(tx, head));
}
