/** Where an execution was started and finished, as its result shows it. */
import type { ExecutionEvent } from '../../../client/records/executionEvents';
import { readCoordinates } from '../../../form/positions/distances';
import { type GeolocationStage, geolocationRequiredAt } from '../../../form/positions/geolocation';
import type { ExecutionRecord, GeolocationCapture } from '../../../form/records/executionRecords';
import type { StatusColor } from '../../../form/statuses';
import { type MapCapturePoint, type MapCaptureStatus, missingCaptureNotice } from '../locationMap/captures';

interface RecordedPosition {
  point: MapCapturePoint | null;
  status: MapCaptureStatus;
}

interface PositionLook {
  label: string;
  color?: StatusColor;
  /** The map has something to show, or to explain. */
  hasMap: boolean;
}

const LOOKS = {
  recorded: { label: 'Geolocalização capturada', color: 'success', hasMap: true },
  missing: { label: 'Localização não capturada', color: 'warning', hasMap: true },
  none: { label: 'Sem localização', hasMap: false },
} satisfies Record<string, PositionLook>;

const EVENTS = { START: 'EXECUCAO_INICIADA', FINISH: 'EXECUCAO_FINALIZADA' };

/** The history says most of a position, but isn't there without a connection: then the execution's own word counts. */
export function recordedPositions(execution: ExecutionRecord, events: readonly ExecutionEvent[] = []) {
  const mode = execution.geolocalizacao_modo_efetivo;

  function read(
    stage: GeolocationStage,
    at: string | null,
    own: GeolocationCapture | null,
    latitude: number | null,
    longitude: number | null,
  ): RecordedPosition {
    const told = events.find(({ tipo }) => tipo === EVENTS[stage])?.geolocalizacao;
    const capture = told ?? (own && { ...own, status: own.status_localizacao });
    const place = readCoordinates(latitude ?? capture?.latitude, longitude ?? capture?.longitude);
    return {
      point: place && {
        ...place,
        accuracy: capture?.precisao_metros ?? null,
        timestamp: capture?.capturado_em || at,
      },
      status: {
        // nobody misses the position of what has not happened
        required: Boolean(at) && geolocationRequiredAt(mode, stage),
        status: capture?.status ?? null,
        errorCode: capture?.codigo_erro ?? null,
      },
    };
  }

  const { iniciado_em, finalizado_em, geolocalizacao_inicio, geolocalizacao_fim } = execution;
  const { latitude_inicio, longitude_inicio, latitude_fim, longitude_fim } = execution;
  const start = read('START', iniciado_em, geolocalizacao_inicio, latitude_inicio, longitude_inicio);
  const finish = read('FINISH', finalizado_em, geolocalizacao_fim, latitude_fim, longitude_fim);
  return { start, finish, look: lookOf([start, finish], mode !== 'NAO_EXIGE') };
}

export type RecordedPositions = ReturnType<typeof recordedPositions>;

/** Null where no position was asked for, and none is there. */
function lookOf(positions: RecordedPosition[], isAskedFor: boolean): PositionLook | null {
  if (positions.some(({ point }) => point)) return LOOKS.recorded;
  if (positions.some(({ status }) => missingCaptureNotice('', false, status))) return LOOKS.missing;
  return isAskedFor ? LOOKS.none : null;
}
