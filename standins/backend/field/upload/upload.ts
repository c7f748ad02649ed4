/**
 * Processes executions that were filled on a phone. A repeated request gets the same receipt, whatever has happened to
 * the execution since. Each upload is applied completely or not at all: everything is validated before the first
 * change, and nothing is awaited in between.
 */
import { randomUUID } from 'node:crypto';
import type { DbFirstReceipt, DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { finishExecution, obstacleToFinish } from '../../executions/filling/finishing';
import { checkedCapture, keepPosition, startExecution } from '../../executions/filling/starting';
import { addEvent } from '../../executions/timeline';
import { conflict } from '../../http/failures';
import type { GrantPayload } from '../../offlineGrants';
import type { Service } from '../../service';
import { digestOf } from '../digest';
import { findHeldExecution } from '../heldExecution';
import { applyAnswers, treatAnswers } from './answers';
import { discard } from './discard';
import { applyMedia, treatMedia } from './media';
import { applyObservation, treatObservation } from './observation';
import { endingOf } from './outcome';
import { receiptFor, type Treatment } from './receipt';
import { countsOf, phoneReport } from './report';
import { assertOwnPackage } from './request';

/**
 * Answers a known operation from its kept receipt; otherwise the upload is discarded or applied,
 * and the receipt is kept under the operation_id.
 */
export function processUpload(
  service: Service,
  caller: Caller,
  phone: GrantPayload,
  executionId: string,
  request: DbFirstRequest,
): DbFirstReceipt {
  assertOwnPackage(service, phone, executionId, request);
  const execution = findHeldExecution(caller, executionId);
  const { recibos } = execution.campo;
  // Covers the execution's id and the whole body, so any difference in content under the same
  // operation_id is noticed.
  const request_hash = digestOf({ execution_id: executionId, body: request });
  const known = recibos.get(request.operation_id);
  // Has to come before endingOf: a phone that missed the response still gets its receipt if the
  // execution was cancelled or deleted since.
  if (known?.request_hash === request_hash) return known.receipt;
  if (known) throw conflict('Este envio já foi feito com outro conteúdo.', 'DBFIRST_OPERATION_REUSED');

  const ending = endingOf(caller.portal, execution, request);
  const treatment = ending
    ? discard(service, caller, execution, request, ending)
    : apply(service, caller, execution, request);
  const receipt = receiptFor(execution, request, request_hash, treatment);
  // Kept last. If anything above throws, no receipt exists and the phone can send the same
  // operation again.
  recibos.set(request.operation_id, { request_hash, receipt });
  return receipt;
}

function apply(service: Service, caller: Caller, execution: Execution, request: DbFirstRequest): Treatment {
  const { clock } = service;
  const { geolocalizacao_inicio, geolocalizacao_fim, finalized_at } = request.original_package;
  // The three treatments are decided against the state before the upload, so they must precede
  // startExecution and the apply calls below.
  const answers = treatAnswers(execution, request);
  const media = treatMedia(execution, request);
  const observation = treatObservation(execution, request);
  const [start, end] = [checkedCapture(geolocalizacao_inicio), checkedCapture(geolocalizacao_fim)];

  if (execution.record.status === 'PENDENTE') {
    // Prefers the time of the attempt to locate the phone, then that of the capture, and falls
    // back to the end of the work if there is no start capture.
    const startedAt = instantOf(start?.tentativa_em ?? start?.capturado_em ?? finalized_at);
    startExecution(service, caller, execution, { capture: start, startedAt });
  } else if (start && !execution.record.geolocalizacao_inicio) {
    // the phone may have found its location only after the first draft
    keepPosition(execution.record, 'inicio', start);
  }
  applyAnswers(clock, execution, answers);
  applyMedia(clock, execution, media, request);
  applyObservation(execution, observation);

  // Must follow the apply calls, since obstacles are looked for in the execution as it is stored
  // now.
  const finalization = request.finish_requested
    ? finish(service, caller, execution, { capture: end, finishedAt: instantOf(finalized_at) })
    : { outcome: 'NOT_FINALIZED' as const, performed: false, reason: null };
  const told = {
    disposition: 'APPLIED_DB_FIRST' as const,
    finalization,
    counts: { ...countsOf(answers), discarded: 0 },
  };
  // The media counts of a receipt have no equivalent member, and version 1 has no media counts at
  // all.
  const { equivalent: _, ...taken } = countsOf(media);
  const mediaCounts = request.version === 2 ? { ...taken, discarded: 0 } : undefined;
  // Only an upload that asks to finish gets this timeline entry. A draft adds none here, but its
  // receipt still needs a log_event_id, so a random one is made up.
  const log_event_id = request.finish_requested
    ? addEvent(
        service,
        execution,
        caller,
        'MOBILE_PACOTE_TRATADO',
        phoneReport(told, mediaCounts, answers, media),
      ).id
    : randomUUID();
  return { ...told, mediaCounts, observation, log_event_id, processed_at: clock.timestamp() };
}

/**
 * Brings any offset to UTC: '2026-03-01T09:00:00-03:00' becomes '2026-03-01T12:00:00.000Z'. Text
 * that isn't a date throws a RangeError; parsePackage has ruled that out for finalized_at.
 */
const instantOf = (text: string) => new Date(text).toISOString();

/** If something is missing, the answers are stored all the same, and the worker can complete them online. */
function finish(
  service: Service,
  caller: Caller,
  execution: Execution,
  details: Parameters<typeof finishExecution>[3],
): DbFirstReceipt['finalization'] {
  const obstacle = obstacleToFinish(execution);
  if (obstacle) return { outcome: 'NOT_FINALIZED', performed: false, reason: obstacle.code };
  finishExecution(service, caller, execution, details);
  // Read only after finishExecution, which decides between a review and the final status.
  const isReviewed = execution.record.status === 'AGUARDANDO_REVISAO';
  return { outcome: isReviewed ? 'AWAITING_REVIEW' : 'FINALIZED', performed: true, reason: null };
}
