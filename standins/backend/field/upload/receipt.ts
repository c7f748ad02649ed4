/**
 * Builds the receipt after which a phone deletes what it has uploaded. The phone verifies every member, so all values
 * are those that were stored.
 */
import { acceptsPhotosOrFiles } from '../../../../src/form/questionTypes';
import type {
  DbFirstReceipt,
  DbFirstRequest,
  ProcessedStatus,
} from '../../../../src/form/records/uploadRecords';
import type { Execution } from '../../data/executions';
import { findAnswer, listQuestions } from '../../executions/filling/answers';
import { mediaOfQuestion } from '../../executions/filling/media';
import { computeAnswersRevision, toAnswerCell } from '../cells';
import { digestOf } from '../digest';
import type { DecidedObservation } from './observation';

const MAX_BYTES = 131_072;

/** What was done with an upload. */
export interface ProcessingResult
  extends Pick<DbFirstReceipt, 'disposition' | 'finalization' | 'counts' | 'log_event_id' | 'processed_at'> {
  /** Undefined for version 1 of the protocol, which has no files. */
  mediaCounts: DbFirstReceipt['media_counts'];
  observation: DecidedObservation | null;
  /** Set if the receipt reports a former status instead of the present one. */
  execution_status?: ProcessedStatus;
}

type ReceiptContent = Omit<DbFirstReceipt, 'receipt_digest'>;

/** Call this after the upload is applied: the receipt describes the execution's present state. */
export function buildReceipt(
  execution: Execution,
  request: DbFirstRequest,
  requestHash: string,
  treatment: ProcessingResult,
): DbFirstReceipt {
  const { record } = execution;
  const { original_package: packet } = request;
  const { mediaCounts, observation, ...told } = treatment;
  const isApplied = !treatment.disposition.startsWith('DISCARDED');
  const receipt: ReceiptContent = {
    kind: 'tovalin.mobile.db-first-receipt',
    version: request.version,
    state: 'PROCESSED',
    operation_id: request.operation_id,
    original_package_id: packet.package_id,
    original_request_hash: digestOf(packet),
    request_hash: requestHash,
    execution_id: record.id,
    snapshot_digest: packet.binding.snapshotDigest,
    execution_status: record.status as ProcessedStatus,
    queue_settled: true,
    ...told,
    treatment_digest: digestOf(treatment),
    ...withProjectionDigest(isApplied ? projectAnswers(execution) : null),
    ...(mediaCounts && {
      media_counts: mediaCounts,
      ...withMediaProjectionDigest(isApplied ? projectMedia(execution) : null),
    }),
    ...(request.draft_sync && { draft_revision: computeAnswersRevision(record) }),
    ...(treatment.finalization.outcome !== 'NOT_FINALIZED' && {
      resumo_pontuacao: record.resumo_pontuacao,
      nota_final: record.nota_final,
    }),
    ...(observation && { observacao_final: record.observacao_final, final_observation: observation }),
  };
  return withReceiptDigest(limitReceiptSize(receipt));
}

const withReceiptDigest = (receipt: ReceiptContent): DbFirstReceipt => ({
  ...receipt,
  receipt_digest: digestOf(receipt),
});

/** Phones can't store larger receipts. The lists of answers and files (projections) are left out if necessary. */
function limitReceiptSize(receipt: ReceiptContent): ReceiptContent {
  const isSmall = (candidate: ReceiptContent) =>
    Buffer.byteLength(JSON.stringify(withReceiptDigest(candidate))) <= MAX_BYTES;
  if (isSmall(receipt)) return receipt;
  const withoutAnswers = { ...receipt, ...withProjectionDigest(null) };
  return isSmall(withoutAnswers) ? withoutAnswers : { ...withoutAnswers, ...withMediaProjectionDigest(null) };
}

const withProjectionDigest = (projection: ReceiptContent['projection']) => ({
  projection,
  projection_digest: digestOf(projection),
});

const withMediaProjectionDigest = (media_projection: ReceiptContent['media_projection']) => ({
  media_projection,
  media_projection_digest: digestOf(media_projection),
});

export function projectAnswers({ record }: Execution): NonNullable<ReceiptContent['projection']> {
  return listQuestions(record.formulario_snapshot).map((question) => {
    const answer = findAnswer(record, question.id);
    return {
      question_id: question.id,
      response_id: answer?.id ?? null,
      cell: toAnswerCell(question, answer),
    };
  });
}

function projectMedia(execution: Execution): NonNullable<ReceiptContent['media_projection']> {
  return listQuestions(execution.record.formulario_snapshot)
    .filter(acceptsPhotosOrFiles)
    .map((question) => ({
      question_id: question.id,
      response_id: findAnswer(execution.record, question.id)?.id ?? null,
      media_ids: mediaOfQuestion(execution, question).map(({ id }) => id),
    }));
}
