/**
 * The server's answers at the time when the phone prepared an execution: the base of the three-way merge. They are
 * stored exactly as received, as the server's digest would not match otherwise.
 */
import type { FormQuestion, RawFormSnapshot } from '../../../../form/records/formRecords';
import type { AnswerCell, OfflineBinding, PreparationContext } from '../../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isSha256Hex } from '../../../../text/data/digests';
import { isUuid, randomUuid } from '../../../../text/data/identifiers';
import { hasSameMemberValues, isRecord } from '../../../../text/data/records';
import { isSameOfflineBinding } from '../../../localFirst/records/envelope';
import { validatePreparationContext } from '../../../localFirst/records/preparationContext';
import { validateReconciliationCell } from '../../../localFirst/values/cells';
import { reconciliationQuestions } from '../../../localFirst/values/formSnapshot';
import { requireRecord } from '../../../localFirst/vaultEntries';
import { countJsonBytes, isDateText } from './checks';

export interface BaselineCell {
  question_id: string;
  response_id: string | null;
  /**
   * Must be a SHA-256 digest in hex, like base_revision.
   */
  question_revision: string;
  cell: AnswerCell;
}

/**
 * Later steps rely on this record: a plan must name its id and digest, and repeat its answers as
 * the base of each row.
 */
export interface ReconciliationBaseline {
  kind: 'tovalin.mobile.reconciliation-baseline';
  version: 1;
  baseline_id: string;
  preparation_id: string;
  /** Digest of the record without this member. */
  baseline_digest: string;
  binding: OfflineBinding;
  preparation_context: PreparationContext;
  /** The server's revision of these answers. */
  base_revision: string;
  snapshot: RawFormSnapshot;
  /** The answer to each active question. */
  cells: BaselineCell[];
  issued_at: string;
  /**
   * The verification below only requires a readable date and doesn't compare it with the clock.
   */
  expires_at: string;
}

/**
 * Limit for the JSON of the whole baseline, including the form snapshot, in UTF-8 bytes.
 */
const MAX_BYTES = 750_000;

const UNVERIFIABLE = 'RECONCILIATION_BASELINE_UNVERIFIABLE';

/**
 * Pass an earlier id to repeat a request under the same id; without one, each call makes a new id.
 */
export function buildReconciliationPrepareRequest(preparation_id = randomUuid()) {
  if (!isUuid(preparation_id)) throwCoded('RECONCILIATION_PREPARATION_INVALID');
  return { kind: 'tovalin.mobile.reconciliation-prepare', version: 1, preparation_id };
}

/**
 * Checks in order that the baseline belongs to this binding, that its digests match, that it isn't
 * too large, and that its cells fit the form. The last step must come after the digests, as it
 * takes the questions from the received snapshot.
 */
export async function verifyReconciliationBaseline(
  received: unknown,
  binding: OfflineBinding,
): Promise<ReconciliationBaseline> {
  const baseline = isRecord(received) ? received : throwCoded(UNVERIFIABLE);
  // These comparisons need no hashing, so a baseline for another execution is refused before the
  // costly digests.
  const isAddressed =
    hasSameMemberValues(baseline, { kind: 'tovalin.mobile.reconciliation-baseline', version: 1 }) &&
    [baseline.baseline_id, baseline.preparation_id].every(isUuid) &&
    isSha256Hex(baseline.base_revision) &&
    [baseline.issued_at, baseline.expires_at].every(isDateText) &&
    isSameOfflineBinding(baseline.binding, binding) &&
    isPreparationOfSameForm(binding, baseline.preparation_context);
  if (!isAddressed) throwCoded(UNVERIFIABLE);

  const snapshot = requireRecord(baseline.snapshot) as unknown as RawFormSnapshot;
  // The digest can't cover itself, so it is taken out first. All other members stay in, including
  // ones that the type doesn't name, as leaving one out would change the digest.
  const { baseline_digest, ...signed } = baseline;
  const isUnaltered =
    (await digestCanonicalJson(snapshot)) === binding.snapshotDigest &&
    (await digestCanonicalJson(signed)) === baseline_digest;
  if (!isUnaltered) throwCoded(UNVERIFIABLE);
  // Exactly 750,000 bytes still pass. The separate code tells an oversized baseline from an
  // altered one.
  if (countJsonBytes(baseline) > MAX_BYTES) throwCoded('RECONCILIATION_PACKAGE_LIMIT');
  validateBaselineAnswers(baseline.cells, reconciliationQuestions(snapshot));
  // Returns the received object itself, with its cells not normalised. Use findBaselineAnswer to
  // get a cell for a comparison.
  return baseline as unknown as ReconciliationBaseline;
}

/**
 * An error in the context becomes false here, so the caller reports it with the same code as any
 * other mismatch.
 */
function isPreparationOfSameForm(binding: OfflineBinding, context: unknown): boolean {
  try {
    return validatePreparationContext(context)?.snapshot_digest === binding.snapshotDigest;
  } catch {
    return false;
  }
}

/**
 * Ensures exactly one cell for each question. The lengths must match and each question found is
 * removed from the map, so with questions A and B, the cells A and A pass the length check but
 * fail at the second A.
 */
function validateBaselineAnswers(cells: unknown, questions: FormQuestion[]): void {
  if (!Array.isArray(cells) || cells.length !== questions.length) throwCoded(UNVERIFIABLE);
  const missingQuestions = new Map(questions.map((question) => [question.id, question]));
  for (const entry of cells) {
    const { question_id, response_id, question_revision, cell } = requireRecord(entry);
    const question = missingQuestions.get(question_id as string);
    const isSound = isSha256Hex(question_revision) && (response_id === null || isUuid(response_id));
    if (!question || !isSound) throwCoded(UNVERIFIABLE);
    // The normalised cell is dropped on purpose, as the baseline has to stay as received.
    validateReconciliationCell(question, cell);
    missingQuestions.delete(question.id);
  }
}

/** Returns the server's answer in normalised form, as its numbers may be stored as numbers or as text. */
export function findBaselineAnswer({ cells }: ReconciliationBaseline, question: FormQuestion): AnswerCell {
  // A verified baseline has a cell for each of its questions, so this throws only for a question
  // from elsewhere.
  const base = cells.find(({ question_id }) => question_id === question.id) ?? throwCoded(UNVERIFIABLE);
  return validateReconciliationCell(question, base.cell);
}
