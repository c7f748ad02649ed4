/** Builds the stored record of a captured position, or of the reason why there is none. */
import { isValidLatitude, isValidLongitude } from '../../../form/positions/distances';
import type { GeolocationCapture, LocationStatus } from '../../../form/records/executionRecords';

export type GeolocationErrorCode =
  | 'PERMISSION_DENIED'
  /** The user dismissed the browser's permission prompt. */
  | 'PERMISSION_NOT_GRANTED'
  | 'TIMEOUT'
  | 'POSITION_UNAVAILABLE'
  | 'LOCATION_DISABLED'
  | 'LOCATION_STATE_UNVERIFIABLE'
  | 'INSECURE_CONTEXT'
  | 'GEOLOCATION_NOT_SUPPORTED'
  | 'CAPTURA_INDISPONIVEL'
  | 'UNEXPECTED_ERROR'
  /** The execution was started before the runner was opened, and has no start position. */
  | 'START_WINDOW_INTERRUPTED'
  | 'HISTORICAL_START_GEOLOCATION_MISSING';

const LOCATION_STATUSES: Partial<Record<GeolocationErrorCode, LocationStatus>> = {
  PERMISSION_DENIED: 'PERMISSAO_NEGADA',
  PERMISSION_NOT_GRANTED: 'PERMISSAO_NEGADA',
  TIMEOUT: 'TIMEOUT',
  GEOLOCATION_NOT_SUPPORTED: 'NAO_SUPORTADO',
};

export function buildFailedGeolocationCapture(
  code: GeolocationErrorCode,
  attemptedAtMs: number,
): GeolocationCapture {
  return {
    latitude: null,
    longitude: null,
    precisao_metros: null,
    capturado_em: null,
    tentativa_em: new Date(attemptedAtMs).toISOString(),
    status_localizacao: LOCATION_STATUSES[code] ?? 'INDISPONIVEL',
    codigo_erro: code,
  };
}

/** Values of `GeolocationPositionError.code`. */
export const POSITION_ERROR = { denied: 1, unavailable: 2, timedOut: 3 };

export function geolocationErrorCapture(
  { code }: Pick<GeolocationPositionError, 'code'>,
  attemptedAtMs: number,
): GeolocationCapture {
  return buildFailedGeolocationCapture(toGeolocationErrorCode(code), attemptedAtMs);
}

function toGeolocationErrorCode(positionError: number): GeolocationErrorCode {
  switch (positionError) {
    case POSITION_ERROR.denied:
      return 'PERMISSION_DENIED';
    case POSITION_ERROR.timedOut:
      return 'TIMEOUT';
    default:
      return 'POSITION_UNAVAILABLE';
  }
}

/** Returns null for invalid coordinates. */
export function buildPositionCapture(
  { coords, timestamp }: GeolocationPosition,
  nowMs: number,
): GeolocationCapture | null {
  const { latitude, longitude, accuracy } = coords;
  if (!isValidLatitude(latitude) || !isValidLongitude(longitude)) return null;
  return {
    latitude,
    longitude,
    precisao_metros: accuracy >= 0 && Number.isFinite(accuracy) ? accuracy : null,
    capturado_em: new Date(timestamp > 0 ? timestamp : nowMs).toISOString(),
    status_localizacao: 'CAPTURADA',
    codigo_erro: null,
  };
}

/** Copies the fields that have a value into the body of a request. */
export function copyGeolocationFields<Target extends object>(
  target: Target,
  capture: GeolocationCapture | null,
): Target & Partial<GeolocationCapture> {
  const isSet = ([, value]: [string, unknown]) => value != null && value !== '';
  return Object.assign(target, Object.fromEntries(Object.entries(capture ?? {}).filter(isSet)));
}
