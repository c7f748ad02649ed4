/** Validates what a receipt says about the answers, the final observation and the finish of the execution. */
import { MAX_OBSERVATION_LENGTH } from '../../../form/answerChecks';
import {
  type DbFirstReceipt,
  PROCESSED_STATUSES,
  type ProcessedStatus,
  type ReceiptOutcome,
} from '../../../form/records/uploadRecords';
import { isTextMatching } from '../../../text/data/records';
import { requireRecord } from '../vaultEntries';
import type { UncheckedReceipt } from './uncheckedReceipt';

/**
 * The first character plus at most 100 more allow codes of 1 to 101 characters, so a free sentence
 * or a lowercase word doesn't pass as a reason.
 */
const REASON = /^[A-Z][A-Z\d_]{0,100}$/;

/**
 * Typed as unknown so that `includes` accepts an unchecked value, while `satisfies` still has the
 * compiler check each entry.
 */
const OUTCOMES: readonly unknown[] = [
  'FINALIZED',
  'AWAITING_REVIEW',
  'NOT_FINALIZED',
  'PREVIOUSLY_APPLIED',
] satisfies ReceiptOutcome[];

/** The status of the execution after each outcome that finishes it. */
const FINISHED_STATUS: Partial<Record<string, ProcessedStatus>> = {
  FINALIZED: 'FINALIZADA',
  AWAITING_REVIEW: 'AGUARDANDO_REVISAO',
};

const DECISIONS: readonly unknown[] = [
  'APPLY_MISSING',
  'APPLY_DRAFT',
  'EQUIVALENT',
  'KEEP_DATABASE',
  'NOT_APPLIED',
] satisfies NonNullable<DbFirstReceipt['final_observation']>['decision'][];

/**
 * The equal count rules out extra members and the lookup rules out missing ones. This needs
 * `names` without duplicates.
 */
const hasExactMembers = (record: Record<string, unknown>, ...names: string[]) =>
  Object.keys(record).length === names.length && names.every((name) => name in record);

export function hasValidFinalization({ receipt, finalization, request }: UncheckedReceipt): boolean {
  const { outcome, performed, reason } = finalization;
  // An outcome that doesn't finish the execution gives undefined here, which the next step relies
  // on.
  const finishedStatus = FINISHED_STATUS[String(outcome)];
  // A performed finish must have been requested, and its outcome must agree with the status:
  // FINALIZED passes only with FINALIZADA. Without a performed finish, only outcomes that have no
  // finished status pass, such as NOT_FINALIZED.
  const isConsistent = performed
    ? request.finish_requested && finishedStatus !== undefined && finishedStatus === receipt.execution_status
    : finishedStatus === undefined;
  return (
    hasExactMembers(finalization, 'outcome', 'performed', 'reason') &&
    PROCESSED_STATUSES.includes(receipt.execution_status) &&
    OUTCOMES.includes(outcome) &&
    typeof performed === 'boolean' &&
    (reason === null || isTextMatching(reason, REASON)) &&
    isConsistent
  );
}

/** Whether `counts` has exactly these members, all whole numbers, with a sum of at most `limit`. */
function areValidReceiptCounts(counts: Record<string, unknown>, names: string[], limit: number): boolean {
  // A missing member becomes undefined here and then fails `isCount`.
  const numbers = names.map((name) => counts[name]);
  const isCount = (value: unknown) => Number.isInteger(value) && Number(value) >= 0;
  // The sum comes last, when each value is known to be a whole number. With a limit of 5, counts
  // of 3, 1, 1 and 0 pass, but 3, 2, 1 and 0 don't.
  return (
    hasExactMembers(counts, ...names) &&
    numbers.every(isCount) &&
    numbers.reduce<number>((total, value) => total + Number(value), 0) <= limit
  );
}

export function hasValidAnswerAndMediaCounts({
  counts,
  mediaCounts,
  request,
  questions,
}: UncheckedReceipt): boolean {
  // Without media items the list is empty, so the limit is 0 and each media count must be 0.
  const { answers, media_items = [] } = request.original_package;
  // drafts also change questions whose answer the worker has cleared
  const applicable = request.draft_sync ? questions.length : answers.length;
  // The sum is limited by the questions, but `applied` has its own, often lower limit. With 10
  // questions, 4 answers and no draft sync, 5 applied answers are refused even though the sum may
  // reach 10.
  return (
    areValidReceiptCounts(
      counts,
      ['applied', 'discarded', 'equivalent', 'kept_database'],
      questions.length,
    ) &&
    Number(counts.applied) <= applicable &&
    (!mediaCounts ||
      areValidReceiptCounts(mediaCounts, ['applied', 'discarded', 'kept_database'], media_items.length))
  );
}

/** Checked only if the phone has sent an observation, even if it was null. */
export function hasValidFinalObservation({ receipt, request }: UncheckedReceipt): boolean {
  const sent = request.original_package.observacao_final;
  if (sent === undefined) return true;
  const told = requireRecord(receipt.final_observation);
  const isObservation = (text: unknown) =>
    text === null || (typeof text === 'string' && text.length <= MAX_OBSERVATION_LENGTH);
  // The receipt must repeat exactly what was sent, so a null that was sent must come back as null,
  // not as an empty text.
  return (
    hasExactMembers(told, 'decision', 'server', 'mobile') &&
    DECISIONS.includes(told.decision) &&
    [receipt.observacao_final, told.server, told.mobile].every(isObservation) &&
    told.mobile === sent
  );
}
