/** State changes of an offline start, from the first answer to the server's receipt. */
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import type { StoreTransaction } from '../../localFirst/store/transaction';
import { requireRecord } from '../../localFirst/vaultEntries';
import { resetStaleSendingOperations } from '../../outbox/outboxOperations';
import type { OfflineReceipt } from '../../outbox/outboxRecords';
import { requireOfflineStartRecords } from './readStart';
import { verifyStart2Receipt } from './startReceipt';
import {
  type StartContextRecord,
  type StartQuestionRecord,
  type StartRecords,
  start2RecordKeys,
} from './startRecords';

/**
 * Counted in UTF-16 units, as `slice` does. A longer reason is cut at the end, not refused.
 */
const MAX_REASON_LENGTH = 256;

/**
 * UTC in a fixed format, so that these times sort correctly as plain text.
 */
export const now = () => new Date().toISOString();

/**
 * Merges the changes into the context that the caller read, not into the stored one. Call it once
 * per context object: a second call with the same object would undo the changes of the first.
 */
export function updateOfflineStartRecord(
  tx: StoreTransaction,
  context: StartContextRecord,
  changes: Partial<StartContextRecord>,
): void {
  tx.put(tx.keys.start2Context, { ...context, ...changes });
}

export async function storeQuestionRecord(
  tx: StoreTransaction,
  question: StartQuestionRecord,
): Promise<void> {
  // The key comes from the transaction's binding and the question's id. `put` gets the whole
  // record, so callers spread the old one to keep the fields that they don't change.
  const keys = await start2RecordKeys(tx.binding);
  tx.put(keys.question(question.question_id), question);
}

/** Throws if the execution is suspended or in conflict. */
export async function requireActiveOfflineStart(tx: StoreTransaction): Promise<StartRecords> {
  const records = await requireOfflineStartRecords(tx);
  // Only these two states block. 'PREPARED' and 'SYNCED' pass as well, so callers that need a
  // certain state must check it themselves, as `markStartSending` does.
  const isOpen = records.context.state !== 'CONFLICT' && records.context.state !== 'SUSPENDED';
  return isOpen ? records : throwCoded('START2_CONTEXT_BLOCKED');
}

/** Marks the answer that starts the execution as being sent, and returns it. */
export async function markStartSending(tx: StoreTransaction) {
  const { context } = await requireActiveOfflineStart(tx);
  const { first, receipt, state } = context;
  // Needs a first answer without a receipt in 'START_PENDING'. A second call finds 'START_SENDING'
  // and throws, so the starting answer isn't taken for sending twice.
  if (!first || receipt || state !== 'START_PENDING') return throwCoded('START2_START_NOT_SENDABLE');
  // The operation keeps its id and payload. Its own state and that of the context change together,
  // and `recover` sets both back if sending is interrupted.
  const sending = { ...first, state: 'SENDING' as const, updated_at: now() };
  updateOfflineStartRecord(tx, context, { state: 'START_SENDING', first: sending });
  return sending;
}

/** Stores the server's receipt, with the revision that the next answer to each question must refer to. */
export async function confirmStart(tx: StoreTransaction, received: unknown): Promise<void> {
  // Doesn't require an active start: a receipt may arrive after the execution was suspended, and
  // it must not be lost. Only a conflict refuses it.
  const { context, preparation, questions } = await requireOfflineStartRecords(tx);
  const { first } = context;
  if (!first || context.state === 'CONFLICT') return throwCoded('START2_CONTEXT_BLOCKED');
  const answer = requireRecord(received);
  verifyStart2Receipt(context, preparation, answer);
  // A repeated receipt with the same content changes nothing, so later question revisions aren't
  // overwritten. Different content for the same start throws.
  if (context.receipt) {
    return sameJsonContent(context.receipt, answer) ? undefined : throwCoded('START2_RECEIPT_CHANGED');
  }

  const receipt = answer.offline_receipt as OfflineReceipt & {
    continuations: { question_id: string; base_revision: string }[];
  };
  const { response_id } = receipt;
  // `next_draft` leaves the first operation here and becomes the draft of its question below, or
  // null if there was none.
  const { next_draft: draft = null, ...confirmed } = first;
  for (const question of questions) {
    // The verified receipt has a continuation for each question except the first one answered.
    // With questions A and B and a start by A, B takes its `base_revision`, while A finds none and
    // takes `result_revision`, the response id and the confirmed answer.
    const next = receipt.continuations.find(({ question_id }) => question_id === question.question_id);
    await storeQuestionRecord(
      tx,
      next
        ? { ...question, revision: next.base_revision }
        : {
            ...question,
            revision: receipt.result_revision,
            response_id,
            confirmed: mergeConfirmedAnswer(answer, first.payload),
            draft,
          },
    );
  }
  // Also ends a suspension: the state becomes 'START_CONFIRMED' whatever it was, and
  // `resume_state` is cleared.
  updateOfflineStartRecord(tx, context, {
    receipt: answer,
    first: { ...confirmed, state: 'CONFIRMED', response_id, offline_receipt: receipt, updated_at: now() },
    official_status: 'EM_ANDAMENTO',
    state: 'START_CONFIRMED',
    resume_state: null,
    error: null,
  });
}

/** Keeps the values as entered, as the server formats numbers and times differently. */
export const mergeConfirmedAnswer = (answer: Record<string, unknown>, entered: AnswerPayload) => ({
  ...answer,
  ...entered,
  id: String(answer.id),
});

/** Queues answers again whose sending was interrupted. Must be called while nothing is being sent. */
export async function recover(tx: StoreTransaction): Promise<void> {
  // Works in any state, so that a suspended execution doesn't keep operations marked as being
  // sent.
  const { context, questions } = await requireOfflineStartRecords(tx);
  const isInterrupted = ({ operations }: StartQuestionRecord) =>
    operations.some(({ state }) => state === 'SENDING');
  for (const question of questions.filter(isInterrupted)) {
    const operations = resetStaleSendingOperations(question.operations, new Set(), now());
    await storeQuestionRecord(tx, { ...question, operations });
  }
  const { first, state, resume_state } = context;
  // The questions are reset before this return, as their operations can be interrupted long after
  // the first answer was confirmed.
  if (first?.state !== 'SENDING') return;
  // A suspended execution holds the interrupted state in `resume_state`. If 'START_SENDING' stayed
  // there, `resume` would restore it, and `markStartSending` would then refuse the answer.
  updateOfflineStartRecord(tx, context, {
    first: { ...first, state: 'PENDING', updated_at: now() },
    state: state === 'START_SENDING' ? 'START_PENDING' : state,
    resume_state: resume_state === 'START_SENDING' ? 'START_PENDING' : resume_state,
  });
}

export async function suspend(tx: StoreTransaction, reason: string): Promise<void> {
  const { context } = await requireOfflineStartRecords(tx);
  const { state, resume_state } = context;
  if (state === 'CONFLICT') throwCoded('START2_CONTEXT_BLOCKED');
  // A second suspension keeps the first `resume_state` and replaces only the reason. For example,
  // 'SYNCING' suspended twice still resumes as 'SYNCING'; storing the current state would make it
  // resume as 'SUSPENDED'.
  updateOfflineStartRecord(tx, context, {
    state: 'SUSPENDED',
    resume_state: state === 'SUSPENDED' ? resume_state : state,
    error: reason.slice(0, MAX_REASON_LENGTH),
  });
}

export async function resume(tx: StoreTransaction): Promise<void> {
  const { context } = await requireOfflineStartRecords(tx);
  const { state, resume_state } = context;
  // Throws for an execution that isn't suspended, so callers must know the state before they
  // resume.
  if (state !== 'SUSPENDED' || !resume_state) return throwCoded('START2_CONTEXT_BLOCKED');
  updateOfflineStartRecord(tx, context, { state: resume_state, resume_state: null, error: null });
}

/** Marks a conflict. It is final: no more answers are sent, but they stay on the phone. */
export async function conflict(tx: StoreTransaction, reason: string): Promise<void> {
  // Allowed from any state, including an existing conflict, whose reason is then replaced.
  // Clearing `resume_state` leaves `resume` nothing to return to.
  const { context } = await requireOfflineStartRecords(tx);
  updateOfflineStartRecord(tx, context, {
    state: 'CONFLICT',
    resume_state: null,
    error: reason.slice(0, MAX_REASON_LENGTH),
  });
}
