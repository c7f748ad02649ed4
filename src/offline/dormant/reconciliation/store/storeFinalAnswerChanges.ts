/*
 * Checks a finished execution against its stored baseline and then saves what the worker changed.
 * For each answer, the baseline cell plus one intent must give the cell of the final payload. The
 * comparison covers all answers before the single put, so one mismatch throws and no part of the
 * result is stored.
 */
import type { LocalPackage } from '../../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import type { AnswerRecord } from '../../../localFirst/records/answer';
import type { HeadRecord } from '../../../localFirst/records/head';
import type { StoreTransaction } from '../../../localFirst/store/transaction';
import { answerPayloadToCell } from '../../../localFirst/values/cells';
import { applyIntentToCell } from '../../../localFirst/values/intents';
import { findBaselineAnswer } from '../records/baseline';
import type { ReconciliationState } from '../records/state';
import { findStoredReconciliation } from './baselines';

/**
 * Must be called when the worker finishes an execution. Stores what the worker did to each answer, for a later
 * reconciliation. Does nothing if the execution was prepared without a baseline.
 */
export async function storeFinalAnswerChanges(
  tx: StoreTransaction,
  head: HeadRecord,
  answers: readonly AnswerRecord[],
  { finalized_at }: Pick<LocalPackage, 'finalized_at'>,
): Promise<void> {
  const storedReconciliation = await findStoredReconciliation(tx, head);
  if (!storedReconciliation) return;
  const { baseline, state } = storedReconciliation;
  const frozen_intents = answers.map(({ question, payload, reconciliation }) => {
    // The intent on the answer wins over the one in the stored state. With neither, the answer is
    // checked as UNCHANGED.
    const intent = reconciliation?.intent ?? state.intents[question.id] ?? { operation: 'UNCHANGED' };
    const expected = applyIntentToCell(question, findBaselineAnswer(baseline, question), intent);
    if (!sameJsonContent(expected, answerPayloadToCell(question, payload))) {
      throwCoded('RECONCILIATION_LOCAL_PACKAGE_MISMATCH');
    }
    return { question_id: question.id, intent };
  });
  // The map of intents is rebuilt from the answers alone, so an entry in the old state for a
  // question without an answer here is dropped.
  tx.put(tx.keys.recState, {
    ...state,
    intents: Object.fromEntries(frozen_intents.map(({ question_id, intent }) => [question_id, intent])),
    frozen_intents,
    status: 'AWAITING_ANALYSIS',
    updated_at: finalized_at,
  } satisfies ReconciliationState);
}
