/**
 * Validates the receipt by which the server confirms an upload. The phone then deletes the photos and files that it has
 * sent, so the receipt must belong to this request, be consistent, and be unchanged.
 */
import type { FormQuestion } from '../../../form/records/formRecords';
import type { DbFirstReceipt, DbFirstRequest, OfflineBinding } from '../../../form/records/uploadRecords';
import { assertScoreSummaryReceipt } from '../../../form/scores/scoring';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { hasSameMemberValues } from '../../../text/data/records';
import { requireRecord } from '../vaultEntries';
import { isReceiptOutcomeConsistent } from './dispositions';
import { isReceiptAnswerListValid, isReceiptMediaListValid } from './projections';
import { hasValidAnswerAndMediaCounts, hasValidFinalization, hasValidFinalObservation } from './treatment';
import type { UncheckedReceipt } from './uncheckedReceipt';

/**
 * Largest accepted size of a receipt as JSON in UTF-8; a receipt of exactly this size still
 * passes.
 */
const MAX_BYTES = 131_072;

/**
 * Gives back the receipt if all checks pass and otherwise rejects with a coded error. `questions`
 * must be those of the form that was filled, because the lists in the receipt are compared with
 * them one by one.
 */
export async function validateDbFirstReceipt(
  given: unknown,
  request: DbFirstRequest,
  binding: OfflineBinding,
  questions: FormQuestion[],
): Promise<DbFirstReceipt> {
  const receipt = requireRecord(given);
  // The nested parts are required to be records first, so that the rules can read their members
  // without checking again. For a request of version 1, `mediaCounts` is null, which the rules
  // take as "no media".
  const unchecked: UncheckedReceipt = {
    receipt,
    finalization: requireRecord(receipt.finalization),
    counts: requireRecord(receipt.counts),
    mediaCounts: request.version === 2 ? requireRecord(receipt.media_counts) : null,
    request,
    questions,
  };
  // Comes before the general rules so that a draft which wasn't fully accepted gets its own code.
  // Of the checks in this module, only this one looks at the value of `draft_revision`; the later
  // ones merely require the member to exist.
  if (request.draft_sync && !receiptAcceptsWholeDraft(unchecked)) throwCoded('DBFIRST_DRAFT_RECEIPT_INVALID');
  // The summary is optional, so null or a missing member is skipped. A broken one throws a code of
  // its own.
  if (receipt.resumo_pontuacao != null) assertScoreSummaryReceipt(receipt.resumo_pontuacao);
  // Evaluation stops at the first rule that fails. The digests come last, as they mean hashing the
  // whole request and receipt.
  const isValid =
    hasExpectedReceiptMembers(unchecked) &&
    hasValidReceiptValues(unchecked) &&
    hasValidFinalObservation(unchecked) &&
    hasValidFinalization(unchecked) &&
    hasValidAnswerAndMediaCounts(unchecked) &&
    isReceiptOutcomeConsistent(unchecked) &&
    isReceiptAnswerListValid(unchecked) &&
    isReceiptMediaListValid(unchecked) &&
    (await receiptMatchesRequest(unchecked, binding)) &&
    (await hasMatchingReceiptDigests(unchecked));
  return isValid ? (receipt as unknown as DbFirstReceipt) : throwCoded('DBFIRST_RECEIPT_INVALID');
}

/** Whether the server accepted all of a draft: it must not discard answers or keep its own instead. */
function receiptAcceptsWholeDraft({
  receipt,
  finalization,
  counts,
  mediaCounts,
  request,
}: UncheckedReceipt): boolean {
  // Only these two counts are compared. A draft with `applied: 1` and `equivalent: 1` passes,
  // since an answer that the server already had isn't lost.
  const nothingLost = { kept_database: 0, discarded: 0 };
  return (
    receipt.version === 2 &&
    isSha256Hex(receipt.draft_revision) &&
    receipt.disposition === 'APPLIED_DB_FIRST' &&
    hasSameMemberValues(counts, nothingLost) &&
    hasSameMemberValues(mediaCounts ?? {}, nothingLost) &&
    (request.finish_requested || finalization.performed === false)
  );
}

/**
 * `satisfies` refuses names that `DbFirstReceipt` lacks, but doesn't notice a name missing from
 * this list. A new member of the receipt must be added here or to a list below, or receipts that
 * contain it are refused.
 */
const BASE_MEMBERS = [
  'kind',
  'version',
  'state',
  'operation_id',
  'original_package_id',
  'original_request_hash',
  'request_hash',
  'execution_id',
  'snapshot_digest',
  'execution_status',
  'queue_settled',
  'disposition',
  'finalization',
  'counts',
  'log_event_id',
  'treatment_digest',
  'projection',
  'projection_digest',
  'receipt_digest',
  'processed_at',
] satisfies (keyof DbFirstReceipt)[];
const MEDIA_MEMBERS = ['media_counts', 'media_projection', 'media_projection_digest'];
const OBSERVATION_MEMBERS = ['observacao_final', 'final_observation'];
const OPTIONAL_MEMBERS = ['resumo_pontuacao', 'nota_final'];

/**
 * Equal numbers of members, with each expected one present, mean that there are no others. A
 * version 2 draft with a final observation needs 20 + 3 + 1 + 2 = 26 members, so an additional
 * `comment` makes 27 and fails. Optional members are expected only where they occur. An
 * observation of null still counts as sent; only `undefined` doesn't.
 */
function hasExpectedReceiptMembers({ receipt, request }: UncheckedReceipt): boolean {
  const expected = [
    ...BASE_MEMBERS,
    ...(request.version === 2 ? MEDIA_MEMBERS : []),
    ...(request.draft_sync ? ['draft_revision'] : []),
    ...(request.original_package.observacao_final !== undefined ? OBSERVATION_MEMBERS : []),
    ...OPTIONAL_MEMBERS.filter((name) => name in receipt),
  ];
  return Object.keys(receipt).length === expected.length && expected.every((name) => name in receipt);
}

function hasValidReceiptValues({ receipt }: UncheckedReceipt): boolean {
  const { nota_final: score = null, processed_at: time } = receipt;
  // Blank strings are excluded because `Number('')` is 0 and would pass as a score. `'8.5'` is
  // accepted, while `'dez'` becomes NaN and fails the test for a finite number.
  const isNumeric = typeof score === 'number' || (typeof score === 'string' && score.trim() !== '');
  return (
    isUuid(receipt.operation_id) &&
    isUuid(receipt.log_event_id) &&
    isSha256Hex(receipt.treatment_digest) &&
    typeof time === 'string' &&
    !Number.isNaN(Date.parse(time)) &&
    (score === null || (isNumeric && Number.isFinite(Number(score)))) &&
    new TextEncoder().encode(JSON.stringify(receipt)).length <= MAX_BYTES
  );
}

/**
 * Compares the receipt with values computed here from the request and from the caller's binding.
 * `request_hash` includes the execution id, so the same body sent for another execution has
 * another hash.
 */
async function receiptMatchesRequest(
  { receipt, request }: UncheckedReceipt,
  binding: OfflineBinding,
): Promise<boolean> {
  const { operation_id, original_package, version } = request;
  const { executionId: execution_id, snapshotDigest: snapshot_digest } = binding;
  const expected: Partial<DbFirstReceipt> = {
    kind: 'tovalin.mobile.db-first-receipt',
    version,
    state: 'PROCESSED',
    operation_id,
    original_package_id: original_package.package_id,
    execution_id,
    snapshot_digest,
    queue_settled: true,
    original_request_hash: await digestCanonicalJson(original_package),
    request_hash: await digestCanonicalJson({ execution_id, body: request }),
  };
  return hasSameMemberValues(receipt, expected);
}

/**
 * The receipt digest covers all other members, including the projection digests, and must be taken
 * out before hashing. A projection of null is hashed like any other value, so its digest is
 * required as well.
 */
async function hasMatchingReceiptDigests({ receipt, request }: UncheckedReceipt): Promise<boolean> {
  const { receipt_digest, ...signed } = receipt;
  const { projection, projection_digest, media_projection, media_projection_digest } = receipt;
  return (
    (await digestCanonicalJson(signed)) === receipt_digest &&
    (await digestCanonicalJson(projection)) === projection_digest &&
    (request.version === 1 || (await digestCanonicalJson(media_projection)) === media_projection_digest)
  );
}
