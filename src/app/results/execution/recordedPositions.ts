/** The positions at which an execution was started and finished. */
import type { ExecutionEvent } from '../../../client/records/executionEvents';
import { parseCoordinates } from '../../../form/positions/distances';
import { type GeolocationStage, geolocationRequiredAt } from '../../../form/positions/geolocation';
import type { ExecutionRecord, GeolocationCapture } from '../../../form/records/executionRecords';
import type { StatusColor } from '../../../form/statuses';
import { type MapCapturePoint, type MapCaptureStatus, missingCaptureNotice } from '../locationMap/captures';

interface RecordedPosition {
  point: MapCapturePoint | null;
  status: MapCaptureStatus;
}

interface PositionIndicator {
  label: string;
  color?: StatusColor;
  /** Whether there is a map to open, which shows positions or why they are missing. */
  hasMap: boolean;
}

const INDICATORS = {
  recorded: { label: 'Geolocalização capturada', color: 'success', hasMap: true },
  missing: { label: 'Localização não capturada', color: 'warning', hasMap: true },
  none: { label: 'Sem localização', hasMap: false },
} satisfies Record<string, PositionIndicator>;

const EVENTS = { START: 'EXECUCAO_INICIADA', FINISH: 'EXECUCAO_FINALIZADA' };

/**
 * Takes the coordinates from the execution, if set. Accuracy, time and failure come from the history or, if that isn't
 * loaded, as when offline, from the execution.
 */
export function readStartAndFinishPositions(
  execution: ExecutionRecord,
  events: readonly ExecutionEvent[] = [],
) {
  const mode = execution.geolocalizacao_modo_efetivo;

  function read(
    stage: GeolocationStage,
    at: string | null,
    executionCapture: GeolocationCapture | null,
    latitude: number | null,
    longitude: number | null,
  ): RecordedPosition {
    const eventCapture = events.find(({ tipo }) => tipo === EVENTS[stage])?.geolocalizacao;
    const capture =
      eventCapture ??
      (executionCapture && { ...executionCapture, status: executionCapture.status_localizacao });
    const coordinates = parseCoordinates(latitude ?? capture?.latitude, longitude ?? capture?.longitude);
    return {
      point: coordinates && {
        ...coordinates,
        accuracy: capture?.precisao_metros ?? null,
        timestamp: capture?.capturado_em || at,
      },
      status: {
        // a position can't be missing before the start or finish has happened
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
  return { start, finish, indicator: getLocationIndicator([start, finish], mode !== 'NAO_EXIGE') };
}

export type RecordedPositions = ReturnType<typeof readStartAndFinishPositions>;

/** Returns null if no position was required, and none was captured. */
function getLocationIndicator(positions: RecordedPosition[], isAskedFor: boolean): PositionIndicator | null {
  if (positions.some(({ point }) => point)) return INDICATORS.recorded;
  if (positions.some(({ status }) => missingCaptureNotice('', false, status))) return INDICATORS.missing;
  return isAskedFor ? INDICATORS.none : null;
}
