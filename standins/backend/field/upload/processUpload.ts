/**
 * Processes executions that were filled on a phone. A repeated request gets the same receipt, whatever has happened to
 * the execution since. Each upload is applied completely or not at all: everything is validated before the first
 * change, and nothing is awaited in between.
 */
import { randomUUID } from 'node:crypto';
import type { DbFirstReceipt, DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { findFinishError, finishExecution } from '../../executions/filling/finishing';
import { saveLocation, startExecution, validateLocation } from '../../executions/filling/starting';
import { addTimelineEvent } from '../../executions/timeline';
import { conflict } from '../../http/failures';
import type { GrantPayload } from '../../offlineGrants';
import type { Service } from '../../service';
import { digestOf } from '../digest';
import { findExecutionOnPhone } from '../findExecutionOnPhone';
import { findDiscardDisposition } from './acceptance';
import { applyAnswers, decideAnswers } from './answers';
import { discardUpload } from './discardUpload';
import { recognizeEarlierUpload } from './earlierUpload';
import { applyMedia, decideMedia } from './media';
import { applyFinalObservation, decideFinalObservation } from './observation';
import { buildReceipt, type ProcessingResult } from './receipt';
import { buildUploadReport, countDecisions } from './report';
import { assertPackageBelongsToPhone } from './request';

/**
 * The order of the checks matters. Repetitions are recognised before the status is looked at;
 * otherwise the retry of a successful finish would be judged by the status which that finish has
 * set, and be discarded or refused instead of getting its receipt.
 */
export function processUpload(
  service: Service,
  caller: Caller,
  phone: GrantPayload,
  executionId: string,
  request: DbFirstRequest,
): DbFirstReceipt {
  assertPackageBelongsToPhone(service, phone, executionId, request.original_package);
  const execution = findExecutionOnPhone(caller, executionId);
  const { recibos } = execution.campo;
  // Covers the whole body, so an operation_id counts as repeated only if nothing in the request
  // differs. The same id with other content is a conflict.
  const request_hash = digestOf({ execution_id: executionId, body: request });
  const known = recibos.get(request.operation_id);
  if (known?.request_hash === request_hash) return known.receipt;
  if (known) throw conflict('Este envio já foi feito com outro conteúdo.', 'DBFIRST_OPERATION_REUSED');

  const earlier = recognizeEarlierUpload(service, caller, execution, request);
  // A recognised package skips this check: its answers are stored already, even if the execution
  // has ended since.
  const ending = earlier ? null : findDiscardDisposition(caller.portal, execution, request);
  const treatment =
    earlier ??
    (ending
      ? discardUpload(service, caller, execution, request, ending)
      : applyUpload(service, caller, execution, request));
  const receipt = buildReceipt(execution, request, request_hash, treatment);
  // Reached only if nothing has thrown. A refused request leaves no receipt, so the phone can send
  // it again under the same operation_id, for example after uploading a missing file.
  recibos.set(request.operation_id, { request_hash, receipt });
  return receipt;
}

function applyUpload(
  service: Service,
  caller: Caller,
  execution: Execution,
  request: DbFirstRequest,
): ProcessingResult {
  const { clock } = service;
  const { geolocalizacao_inicio, geolocalizacao_fim, finalized_at } = request.original_package;
  // These decisions compare the package with the execution as it was before the upload. They must
  // stay above startExecution: a missing file makes decideMedia throw, and the execution would
  // otherwise already be started.
  const answers = decideAnswers(execution, request);
  const media = decideMedia(execution, request);
  const observation = decideFinalObservation(execution, request);
  const [start, end] = [validateLocation(geolocalizacao_inicio), validateLocation(geolocalizacao_fim)];

  if (execution.record.status === 'PENDENTE') {
    // The start is dated by the attempt to find the location, else by its capture. Without a start
    // location only finalized_at is left, so the start then has the time at which the package was
    // completed.
    const startedAt = toIsoTime(start?.tentativa_em ?? start?.capturado_em ?? finalized_at);
    startExecution(service, caller, execution, { capture: start, startedAt });
  } else if (start && !execution.record.geolocalizacao_inicio) {
    // the phone may have found its location only after the first draft
    saveLocation(execution.record, 'inicio', start);
  }
  applyAnswers(clock, execution, answers);
  applyMedia(clock, execution, media, request);
  applyFinalObservation(execution, observation);

  // Comes after the answers, files and observation are applied, because the search for obstacles
  // has to see the execution as the phone left it.
  const finalization = request.finish_requested
    ? finish(service, caller, execution, { capture: end, finishedAt: toIsoTime(finalized_at) })
    : { outcome: 'NOT_FINALIZED' as const, performed: false, reason: null };
  const told = {
    disposition: 'APPLIED_DB_FIRST' as const,
    finalization,
    counts: { ...countDecisions(answers), discarded: 0 },
  };
  // Media counts have no field for equivalent files, so a file that the execution already had
  // appears in none of them.
  const { equivalent: _, ...taken } = countDecisions(media);
  const mediaCounts = request.version === 2 ? { ...taken, discarded: 0 } : undefined;
  // Only a finish is written to the timeline. A draft gets a random id that belongs to no event,
  // so log_event_id is filled in both cases.
  const log_event_id = request.finish_requested
    ? addTimelineEvent(
        service,
        execution,
        caller,
        'MOBILE_PACOTE_TRATADO',
        buildUploadReport(told, mediaCounts, answers, media),
      ).id
    : randomUUID();
  return { ...told, mediaCounts, observation, log_event_id, processed_at: clock.timestamp() };
}

/**
 * Brings times with an offset to UTC: 09:00 at -03:00 becomes 12:00 with a Z.
 */
const toIsoTime = (text: string) => new Date(text).toISOString();

/** If something is missing, the answers are stored all the same, and the worker can complete them online. */
function finish(
  service: Service,
  caller: Caller,
  execution: Execution,
  details: Parameters<typeof finishExecution>[3],
): DbFirstReceipt['finalization'] {
  // The obstacle is returned as a reason and not thrown, so a receipt is still stored and a
  // repeated request gets the same result.
  const obstacle = findFinishError(execution);
  if (obstacle) return { outcome: 'NOT_FINALIZED', performed: false, reason: obstacle.code };
  finishExecution(service, caller, execution, details);
  // Read after finishExecution, as the status it leaves behind tells whether a review follows.
  const isReviewed = execution.record.status === 'AGUARDANDO_REVISAO';
  return { outcome: isReviewed ? 'AWAITING_REVIEW' : 'FINALIZED', performed: true, reason: null };
}
