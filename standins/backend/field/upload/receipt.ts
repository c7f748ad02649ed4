/** The proof by which a phone deletes what it has sent. It checks every member, so each stands here as it is stored. */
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

/** What the treatment of a request came to. */
export interface Treatment
  extends Pick<DbFirstReceipt, 'disposition' | 'finalization' | 'counts' | 'log_event_id' | 'processed_at'> {
  /** Only where media may occur. */
  mediaCounts: DbFirstReceipt['media_counts'];
  observation: TreatedObservation | null;
}

type Unsigned = Omit<DbFirstReceipt, 'receipt_digest'>;

/** Worked out from the execution as it is now, after the treatment. */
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

/** The phone cannot store a larger one; without its projections it proves as much. */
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
