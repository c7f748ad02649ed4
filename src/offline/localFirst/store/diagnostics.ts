/** For support: checks that the records of an execution match each other, without revealing any answers. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { isAcceptedByServer } from '../../../form/localFirstState';
import type { LocalPackage } from '../../../form/records/uploadRecords';
import { CodedError, errorCodeOf, throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { parseWorkItem, type WorkItem } from '../../workPackage/workPackageRecords';
import { sanitizeStoredErrorCode } from '../records/errorCodes';
import type { HeadRecord } from '../records/head';
import { validatePreparationContext } from '../records/preparationContext';
import type { PreparedRecord } from '../records/prepared';
import { isQuestionAnswered } from '../storedAnswers';
import { readReceiptOfProcessedExecution } from './reading';
import { readFinishedPackage } from './sending/localPackage';
import type { StoreTransaction } from './transaction';

/**
 * All mismatches share this code, so a report says that records disagree but not which. As it
 * throws, it can stand after `??` or in a `catch` where a value is expected.
 */
const throwInconsistentRecords = () => throwCoded('LOCALFIRST_DIAGNOSTIC_INCONSISTENT');

/**
 * Whatever fails in the checks leaves here as a `CodedError` with a sanitized code, so that the
 * raw text of an unexpected error isn't passed on.
 */
export async function diagnose(tx: StoreTransaction) {
  try {
    return await buildExecutionDiagnostics(tx);
  } catch (failure) {
    // An error without a code may carry it as its message. A thrown value that is neither coded
    // nor an `Error` gives null, and is reported as unavailable below.
    const code = sanitizeStoredErrorCode(
      errorCodeOf(failure) || (failure instanceof Error ? failure.message : null),
    );
    const isKnown = code !== null && code !== 'UNCLASSIFIED_ERROR';
    throw new CodedError(isKnown ? code : 'LOCALFIRST_DIAGNOSTIC_UNAVAILABLE');
  }
}

/**
 * The checks come before the report is built, so one mismatch means no report at all. The head is
 * read first, as the other records are read and compared against it.
 */
async function buildExecutionDiagnostics(tx: StoreTransaction) {
  const head = await tx.readExecutionHead();
  // A prepared record that can't be read counts as a mismatch. An unreadable head isn't caught
  // here and keeps its own code.
  const prepared = await tx.readPreparedRecord(head).catch(throwInconsistentRecords);
  const { plan, structure, preparation_context } = prepared;
  if (!isSha256Hex(plan.base_revision)) throwInconsistentRecords();
  const workItem = await readValidWorkItem(tx);
  const packet = await readConsistentPackage(tx, head, prepared);
  const place = (await tx.readExecutionQueue()).ids.indexOf(tx.binding.executionId);
  // An execution must be queued exactly while it has a package that the server hasn't accepted.
  // The first place is 0, so the test is `place >= 0`, which is evaluated before `!==`.
  const isExpectedInQueue = packet !== null && !isAcceptedByServer(head);
  if (place >= 0 !== isExpectedInQueue) throwInconsistentRecords();
  const receipt = await readReceiptOfProcessedExecution(tx, head, prepared).catch(throwInconsistentRecords);
  // A receipt without the processed state is as wrong as that state without a receipt.
  if ((receipt !== null) !== (head.state === 'PROCESSADA_SERVIDOR')) throwInconsistentRecords();

  const { status } = structure.execution;
  // Queue positions count from 1 here: place 0 is reported as 1, and null means not queued. A
  // status that isn't open becomes `UNKNOWN`.
  return {
    kind: 'tovalin.localfirst.local-diagnostic',
    version: 1,
    execution_id: tx.binding.executionId,
    state: head.state,
    error_code: sanitizeStoredErrorCode(head.error),
    work_item_conflict_code: sanitizeStoredErrorCode(workItem?.conflict),
    generation: head.generation,
    preparation_status: isOpenExecutionStatus(status) ? status : 'UNKNOWN',
    base_revision: plan.base_revision,
    snapshot_digest: head.binding.snapshotDigest,
    ...(preparation_context && { preparation_context: validatePreparationContext(preparation_context) }),
    saved_answer_count: head.answered,
    total_questions: head.question_ids.length,
    answer_count_source: 'DURABLE_HEAD',
    package: packet && {
      package_id: packet.package_id,
      request_hash: head.package_digest,
      answer_count: packet.answers.length,
      integrity: 'VERIFIED',
    },
    queue_position: place >= 0 ? place + 1 : null,
    receipt: receipt && {
      package_id: head.package_id,
      state: 'PROCESSED',
      request_hash: head.package_digest,
      execution_status: receipt.execution_status,
    },
  };
}

/**
 * Having no work item is fine and gives null, but one that is stored and can't be parsed is a
 * mismatch.
 */
async function readValidWorkItem(tx: StoreTransaction): Promise<WorkItem | null> {
  const stored = await tx.get(tx.keys.workItem);
  return stored === null
    ? null
    : (parseWorkItem(stored, tx.binding, tx.binding.executionId) ?? throwInconsistentRecords());
}

/** Returns null if the execution was never finished. */
async function readConsistentPackage(
  tx: StoreTransaction,
  head: HeadRecord,
  { plan }: PreparedRecord,
): Promise<LocalPackage | null> {
  // Without a package id, the state must be one of these three and no packet may be stored. A
  // packet that the head doesn't name is a mismatch, too.
  if (head.package_id === null) {
    const mayHaveNone = ['EM_PREENCHIMENTO_LOCAL', 'CONFLITO', 'ERRO_RECUPERAVEL'].includes(head.state);
    return mayHaveNone && (await tx.get(tx.keys.packet)) === null ? null : throwInconsistentRecords();
  }
  const packet = await readFinishedPackage(tx, head).catch(throwInconsistentRecords);
  const questions = new Map(plan.questions.map((question) => [question.id, question]));
  // Counted again from the contents, and an answer to a question outside the plan doesn't count.
  // If the head says 5 and two of these are photos, a version 2 package with 3 answers passes,
  // while version 1 would need all 5.
  const answered = packet.answers.filter((answer) => {
    const question = questions.get(answer.pergunta_id);
    return question !== undefined && isQuestionAnswered(question, answer);
  }).length;
  // in version 2, photos and files count as answered but aren't in `answers`
  const agrees = packet.version === 1 ? answered === head.answered : answered <= head.answered;
  // The same finishing time and base revision show that the packet comes from this finish and this
  // preparation, not from an earlier one.
  const isOwn = packet.finalized_at === head.finalized_at && packet.base_revision === plan.base_revision;
  return agrees && isOwn ? packet : throwInconsistentRecords();
}
