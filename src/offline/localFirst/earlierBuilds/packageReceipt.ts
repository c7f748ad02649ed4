/** The server's receipt for a package that was sent with `sendPackage`, as earlier builds did. */
import type { ScoreSummary } from '../../../form/records/executionRecords';
import type { LocalPackage } from '../../../form/records/uploadRecords';
import { assertScoreSummaryReceipt } from '../../../form/scores/scoring';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { hasSameMemberValues, isRecord } from '../../../text/data/records';
import type { HeadRecord } from '../records/head';

export interface PackageReceipt {
  kind: 'tovalin.localfirst.receipt';
  version: 1;
  state: 'CONFIRMED';
  package_id: string;
  execution_id: string;
  snapshot_digest: string;
  /** Digest of the package. */
  request_hash: string;
  execution_status: 'FINALIZADA' | 'AGUARDANDO_REVISAO';
  answers: { question_id: string; response_id: string }[];
  resumo_pontuacao?: ScoreSummary | null;
}

/**
 * Compares the receipt with the head and the finished package, and returns the given object
 * itself, typed but not copied.
 */
export function validatePackageReceipt(
  given: unknown,
  { binding, package_id, package_digest }: HeadRecord,
  { answers }: LocalPackage,
): PackageReceipt {
  // Anything that isn't a record becomes an empty one, so it fails the comparison below with the
  // usual code.
  const receipt = isRecord(given) ? given : {};
  if (receipt.resumo_pontuacao != null) assertScoreSummaryReceipt(receipt.resumo_pontuacao);
  // The values come from the phone's own head, so a receipt for another package, execution or form
  // snapshot doesn't match.
  const expected = {
    kind: 'tovalin.localfirst.receipt',
    version: 1,
    state: 'CONFIRMED',
    package_id,
    execution_id: binding.executionId,
    snapshot_digest: binding.snapshotDigest,
    request_hash: package_digest,
  };
  // The status is tested apart from `expected` because two values are allowed.
  const isValid =
    hasSameMemberValues(receipt, expected) &&
    (receipt.execution_status === 'FINALIZADA' || receipt.execution_status === 'AGUARDANDO_REVISAO') &&
    receiptCoversAllAnswers(receipt.answers, answers);
  return isValid ? (receipt as unknown as PackageReceipt) : throwCoded('LOCALFIRST_RECEIPT_INVALID');
}

/**
 * Needs both the equal length and the lookup: for answers A and B, a receipt listing A twice has
 * the right length, but its set holds only A, so B is missing. Two empty lists match.
 */
function receiptCoversAllAnswers(receiptAnswers: unknown, answers: LocalPackage['answers']): boolean {
  if (!Array.isArray(receiptAnswers) || receiptAnswers.length !== answers.length) return false;
  // An entry without a valid `response_id` adds false instead of its question id, so its question
  // counts as missing.
  const stored = new Set(
    receiptAnswers.map((entry) => isRecord(entry) && isUuid(entry.response_id) && entry.question_id),
  );
  return answers.every(({ pergunta_id }) => stored.has(pergunta_id));
}
