/**
 * Builds the receipt after which a phone deletes what it has uploaded. The phone verifies every member, so all values
 * are those that were stored.
 */
import { isMediaQuestion } from '../../../../src/form/questionTypes';
import type {
  DbFirstReceipt,
  DbFirstRequest,
  ProcessedStatus,
} from '../../../../src/form/records/uploadRecords';
import type { Execution } from '../../data/executions';
import { answerTo, frozenQuestions } from '../../executions/filling/answers';
import { mediaOf } from '../../executions/filling/media';
import { answersRevision, cellOf } from '../cells';
import { digestOf } from '../digest';
import type { TreatedObservation } from './observation';

const MAX_BYTES = 131_072;

/** What was done with an upload. */
export interface Treatment
  extends Pick<DbFirstReceipt, 'disposition' | 'finalization' | 'counts' | 'log_event_id' | 'processed_at'> {
  /** Undefined for version 1 of the protocol, which has no files. */
  mediaCounts: DbFirstReceipt['media_counts'];
  observation: TreatedObservation | null;
}

type Unsigned = Omit<DbFirstReceipt, 'receipt_digest'>;

/** Call this after the upload is applied: the receipt describes the execution's present state. */
export function receiptFor(
  execution: Execution,
  request: DbFirstRequest,
  requestHash: string,
  treatment: Treatment,
): DbFirstReceipt {
  const { record } = execution;
  const { original_package: packet } = request;
  const { mediaCounts, observation, ...told } = treatment;
  const isApplied = treatment.disposition === 'APPLIED_DB_FIRST';
  const receipt: Unsigned = {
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
    ...withProjection(isApplied ? projectionOf(execution) : null),
    ...(mediaCounts && {
      media_counts: mediaCounts,
      ...withMediaProjection(isApplied ? mediaProjectionOf(execution) : null),
    }),
    ...(request.draft_sync && { draft_revision: answersRevision(record) }),
    ...(treatment.finalization.performed && {
      resumo_pontuacao: record.resumo_pontuacao,
      nota_final: record.nota_final,
    }),
    ...(observation && { observacao_final: record.observacao_final, final_observation: observation }),
  };
  return signed(withinLimit(receipt));
}

const signed = (receipt: Unsigned): DbFirstReceipt => ({ ...receipt, receipt_digest: digestOf(receipt) });

/** Phones can't store larger receipts. The lists of answers and files (projections) are left out if necessary. */
function withinLimit(receipt: Unsigned): Unsigned {
  const isSmall = (candidate: Unsigned) => Buffer.byteLength(JSON.stringify(signed(candidate))) <= MAX_BYTES;
  if (isSmall(receipt)) return receipt;
  const withoutAnswers = { ...receipt, ...withProjection(null) };
  return isSmall(withoutAnswers) ? withoutAnswers : { ...withoutAnswers, ...withMediaProjection(null) };
}

const withProjection = (projection: Unsigned['projection']) => ({
  projection,
  projection_digest: digestOf(projection),
});

const withMediaProjection = (media_projection: Unsigned['media_projection']) => ({
  media_projection,
  media_projection_digest: digestOf(media_projection),
});

function projectionOf({ record }: Execution): NonNullable<Unsigned['projection']> {
  return frozenQuestions(record.formulario_snapshot).map((question) => {
    const answer = answerTo(record, question.id);
    return {
      question_id: question.id,
      response_id: answer?.id ?? null,
      cell: cellOf(question, answer),
    };
  });
}

function mediaProjectionOf(execution: Execution): NonNullable<Unsigned['media_projection']> {
  return frozenQuestions(execution.record.formulario_snapshot)
    .filter((question) => isMediaQuestion(question) || question.exige_foto)
    .map((question) => ({
      question_id: question.id,
      response_id: answerTo(execution.record, question.id)?.id ?? null,
      media_ids: mediaOf(execution, question).map(({ id }) => id),
    }));
}
