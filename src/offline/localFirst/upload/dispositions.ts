/**
 * Checks that a receipt is consistent with its `disposition`, which says whether the server applied or discarded the
 * upload.
 */
import type { DbFirstReceipt, DbFirstRequest, ReceiptDisposition } from '../../../form/records/uploadRecords';
import { hasSameMemberValues } from '../../../text/data/records';
import type { UncheckedReceipt } from './uncheckedReceipt';

type Rule = (unchecked: UncheckedReceipt) => boolean;

const DISPOSITION_RULES: Record<ReceiptDisposition, Rule> = {
  APPLIED_DB_FIRST: () => true,
  PREVIOUSLY_APPLIED: () => true,
  /** The execution had already ended. */
  DISCARDED_TERMINAL: ({ receipt, counts, mediaCounts, finalization }) =>
    (receipt.execution_status === 'FINALIZADA' || receipt.execution_status === 'CANCELADA') &&
    finalization.performed === false &&
    counts.applied === 0 &&
    (!mediaCounts || mediaCounts.applied === 0),
  /** The execution was deleted, so everything that was sent must be counted as discarded. */
  DISCARDED_DELETED: ({ counts, mediaCounts, finalization, request }) =>
    hasSameMemberValues(finalization, {
      performed: false,
      outcome: 'NOT_FINALIZED',
      reason: 'EXECUTION_DELETED',
    }) &&
    hasSameMemberValues(counts, {
      applied: 0,
      equivalent: 0,
      kept_database: 0,
      discarded: countQuestionsInRequest(request),
    }) &&
    (!mediaCounts ||
      hasSameMemberValues(mediaCounts, {
        applied: 0,
        kept_database: 0,
        discarded: request.original_package.media_items?.length ?? 0,
      })),
};

export function isReceiptOutcomeConsistent(unchecked: UncheckedReceipt): boolean {
  const { disposition, projection, media_projection = null } = unchecked.receipt;
  const isDiscarded = disposition === 'DISCARDED_TERMINAL' || disposition === 'DISCARDED_DELETED';
  return (
    typeof disposition === 'string' &&
    Object.hasOwn(DISPOSITION_RULES, disposition) &&
    DISPOSITION_RULES[disposition as ReceiptDisposition](unchecked) &&
    (!isDiscarded || (projection === null && media_projection === null))
  );
}

/** Counts the questions that were answered or cleared on the phone. */
function countQuestionsInRequest({ original_package, intents }: DbFirstRequest): number {
  const cleared = intents.filter(({ intent }) => intent.operation === 'CLEAR');
  return new Set([
    ...original_package.answers.map(({ pergunta_id }) => pergunta_id),
    ...cleared.map(({ question_id }) => question_id),
  ]).size;
}

/**
 * Whether the server discarded the upload because the execution had already ended. The worker's answers stay on the
 * phone.
 */
export function isDiscardedByServer(receipt: unknown): boolean {
  const { disposition } = (receipt ?? {}) as Partial<DbFirstReceipt>;
  return disposition === 'DISCARDED_DELETED' || disposition === 'DISCARDED_TERMINAL';
}
