/*
 * Starts an execution and handles the locations recorded at its start and end. `parseLocation`
 * collects the members from a request body and has them validated; the resulting capture, or null,
 * goes to `startExecution`, which stores it and adds it to the timeline event. `saveLocation`
 * serves both stages, so finishing an execution uses it too.
 */
import { normalizeGeolocationCapture } from '../../../../src/form/positions/geolocation';
import type { ExecutionRecord, GeolocationCapture } from '../../../../src/form/records/executionRecords';
import type { Execution } from '../../data/executions';
import type { Body } from '../../http/body';
import type { Service } from '../../service';
import { checked } from '../checked';
import { type Actor, addTimelineEvent, toTimelineLocation } from '../timeline';

interface Start {
  capture: GeolocationCapture | null;
  /** Set for executions that were started offline and are uploaded later. */
  startedAt?: string;
}

export function startExecution(
  service: Service,
  actor: Actor,
  execution: Execution,
  { capture, startedAt = service.clock.timestamp() }: Start,
): void {
  const { record } = execution;
  record.status = 'EM_ANDAMENTO';
  record.iniciado_em = startedAt;
  record.executor_real_usuario_id = actor.account.id;
  saveLocation(record, 'inicio', capture);
  addTimelineEvent(service, execution, actor, 'EXECUCAO_INICIADA', {
    geolocalizacao: toTimelineLocation(capture),
  });
}

/**
 * Writes the capture and a copy of its coordinates: for "fim" these are `geolocalizacao_fim`,
 * `latitude_fim` and `longitude_fim`. Null clears all three.
 */
export function saveLocation(
  record: ExecutionRecord,
  stage: 'inicio' | 'fim',
  capture: GeolocationCapture | null,
): void {
  record[`geolocalizacao_${stage}`] = capture;
  record[`latitude_${stage}`] = capture?.latitude ?? null;
  record[`longitude_${stage}`] = capture?.longitude ?? null;
}

/** The location's members are on the top level of the request body, each only if it has a value. */
export function parseLocation(body: Body): GeolocationCapture | null {
  // The status marks whether a location was sent at all. Without it, coordinates in the body are
  // ignored rather than refused.
  if (!body.has('status_localizacao')) return null;
  const member = (name: keyof GeolocationCapture) => [name, body.value(name) ?? null];
  // Members without a value are passed as null, except `tentativa_em`, which is left out entirely.
  return validateLocation(
    Object.fromEntries([
      member('latitude'),
      member('longitude'),
      member('precisao_metros'),
      member('capturado_em'),
      ...(body.has('tentativa_em') ? [member('tentativa_em')] : []),
      member('status_localizacao'),
      member('codigo_erro'),
    ]),
  );
}

export const validateLocation = (value: unknown) =>
  checked(() => normalizeGeolocationCapture(value), 'A localização enviada não é válida.');
