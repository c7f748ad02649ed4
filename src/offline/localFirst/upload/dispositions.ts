/** What each way of settling an upload means for the rest of its receipt. */
import type { DbFirstReceipt, DbFirstRequest, ReceiptDisposition } from '../../../form/records/uploadRecords';
import { hasMemberValues } from '../../../text/data/records';
import type { ReceiptClaim } from './receiptClaim';

type Rule = (claim: ReceiptClaim) => boolean;

const RULES: Record<ReceiptDisposition, Rule> = {
  APPLIED_DB_FIRST: () => true,
  PREVIOUSLY_APPLIED: () => true,
  /** The execution had ended before. */
  DISCARDED_TERMINAL: ({ receipt, counts, mediaCounts, finalization }) =>
    (receipt.execution_status === 'FINALIZADA' || receipt.execution_status === 'CANCELADA') &&
    finalization.performed === false &&
    counts.applied === 0 &&
    (!mediaCounts || mediaCounts.applied === 0),
  /** The execution no longer exists, so all that was sent must be accounted for. */
  DISCARDED_DELETED: ({ counts, mediaCounts, finalization, request }) =>
    hasMemberValues(finalization, {
      performed: false,
      outcome: 'NOT_FINALIZED',
      reason: 'EXECUTION_DELETED',
    }) &&
    hasMemberValues(counts, {
      applied: 0,
      equivalent: 0,
      kept_database: 0,
      discarded: countTreatedQuestions(request),
    }) &&
    (!mediaCounts ||
      hasMemberValues(mediaCounts, {
        applied: 0,
        kept_database: 0,
        discarded: request.original_package.media_items?.length ?? 0,
      })),
};

export function fitsDisposition(claim: ReceiptClaim): boolean {
  const { disposition, projection, media_projection = null } = claim.receipt;
  const isDiscarded = disposition === 'DISCARDED_TERMINAL' || disposition === 'DISCARDED_DELETED';
  return (
    typeof disposition === 'string' &&
    Object.hasOwn(RULES, disposition) &&
    RULES[disposition as ReceiptDisposition](claim) &&
    (!isDiscarded || (projection === null && media_projection === null))
  );
}

/** Those that the phone answered, and those whose answer it cleared. */
function countTreatedQuestions({ original_package, intents }: DbFirstRequest): number {
  const cleared = intents.filter(({ intent }) => intent.operation === 'CLEAR');
  return new Set([
    ...original_package.answers.map(({ pergunta_id }) => pergunta_id),
    ...cleared.map(({ question_id }) => question_id),
  ]).size;
}

/** The server threw away what was sent, since the execution had ended without it. All the worker did stays here. */
export function isThrownAway(receipt: unknown): boolean {
  const { disposition } = (receipt ?? {}) as Partial<DbFirstReceipt>;
  return disposition === 'DISCARDED_DELETED' || disposition === 'DISCARDED_TERMINAL';
}
