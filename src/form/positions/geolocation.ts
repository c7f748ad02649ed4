/**
 * When a form requires the worker's position, and how captured positions are validated. Failed captures are stored with
 * the reason instead of coordinates, to prove that the phone tried.
 */
import { CodedError } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';
import type { GeolocationCapture, LocationStatus } from '../records/executionRecords';
import type { GeolocationMode } from '../records/formRecords';
import { isValidLatitude, isValidLongitude } from './distances';

export type GeolocationStage = 'START' | 'FINISH';

/**
 * Typed as unknown so that includes() accepts a value of any type in the guard below.
 */
const MODES: readonly unknown[] = ['NAO_EXIGE', 'EXIGE_FINALIZACAO', 'EXIGE_INICIO_E_FINALIZACAO'];

export function isGeolocationMode(value: unknown): value is GeolocationMode {
  return MODES.includes(value);
}

/** `exempt` is for corrections, which are made after the worker has left the target. */
export function geolocationRequiredAt(
  mode: GeolocationMode | null | undefined,
  stage: GeolocationStage,
  exempt = false,
): boolean {
  // Comes first so that no mode can require a position for a correction.
  if (exempt) return false;
  // EXIGE_FINALIZACAO gives false at START and true at FINISH. A missing mode requires nothing.
  return mode === 'EXIGE_INICIO_E_FINALIZACAO' || (mode === 'EXIGE_FINALIZACAO' && stage === 'FINISH');
}

const STATUSES: readonly LocationStatus[] = [
  'CAPTURADA',
  'PERMISSAO_NEGADA',
  'INDISPONIVEL',
  'TIMEOUT',
  'NAO_SUPORTADO',
];
/**
 * The complete set of accepted members; any other key makes normalization throw, so a new field of
 * the capture has to be added here too.
 */
const CAPTURE_KEYS = [
  'latitude',
  'longitude',
  'precisao_metros',
  'capturado_em',
  'tentativa_em',
  'status_localizacao',
  'codigo_erro',
];
/**
 * The offset or Z is mandatory, since a time without it would depend on the time zone of the
 * reader. One to nine decimals of a second are allowed.
 */
const TIMESTAMP = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(\.\d{1,9})?(Z|[+-]\d{2}:\d{2})$/;
const MAX_CODE_LENGTH = 100;

/**
 * The return type never lets callers use this as an expression after ?? or in a conditional, and
 * lets TypeScript narrow the checked value afterwards.
 */
function throwInvalidGeolocation(message: string): never {
  throw new CodedError('INVALID_GEOLOCATION_CAPTURE', message);
}

/**
 * Null and undefined both become null, but text isn't converted: '-46.63' is refused.
 */
function parseGeolocationNumber(
  value: unknown,
  isValid: (value: number) => boolean,
  name: string,
): number | null {
  if (value == null) return null;
  // adding 0 turns -0 into 0
  return typeof value === 'number' && isValid(value)
    ? value + 0
    : throwInvalidGeolocation(`Invalid geolocation ${name}.`);
}

function parseGeolocationTimestamp(value: unknown, name: string): string | null {
  if (value == null) return null;
  // The pattern checks only the shape, so Date.parse has to refuse values such as month 13. The
  // text is returned unchanged, which keeps decimals finer than a Date can hold.
  const isTimestamp = typeof value === 'string' && TIMESTAMP.test(value) && !Number.isNaN(Date.parse(value));
  return isTimestamp ? value : throwInvalidGeolocation(`Invalid geolocation ${name} timestamp.`);
}

function parseGeolocationErrorCode(value: unknown): string | null {
  if (value == null) return null;
  if (typeof value !== 'string') throwInvalidGeolocation('Invalid geolocation codigo_erro.');
  // Trimmed before it is measured, so surrounding spaces don't count towards the limit. A code of
  // spaces only ends up as null.
  const code = value.trim();
  if (code.length > MAX_CODE_LENGTH)
    throwInvalidGeolocation(`Geolocation codigo_erro exceeds ${MAX_CODE_LENGTH} characters.`);
  return code || null;
}

/** Throws for unknown or contradictory members, as the server would refuse them. */
export function normalizeGeolocationCapture(value: unknown): GeolocationCapture | null {
  if (value == null) return null;
  if (!isRecord(value)) throwInvalidGeolocation('Geolocation capture must be an object.');
  const unexpected = Object.keys(value).find((key) => !CAPTURE_KEYS.includes(key));
  if (unexpected !== undefined) throwInvalidGeolocation(`Unexpected geolocation field: ${unexpected}`);
  // Taking the status from the list instead of from the input gives it the type LocationStatus
  // without a cast.
  const status =
    STATUSES.find((known) => known === value.status_localizacao) ??
    throwInvalidGeolocation('Invalid geolocation status_localizacao.');

  // Loose comparison treats an absent coordinate like null, so half a pair is refused whichever
  // way the other half is missing.
  if ((value.latitude == null) !== (value.longitude == null)) {
    throwInvalidGeolocation('Latitude and longitude must both be present or both be null.');
  }
  const latitude = parseGeolocationNumber(value.latitude, isValidLatitude, 'latitude');
  const longitude = parseGeolocationNumber(value.longitude, isValidLongitude, 'longitude');
  // Infinity would pass the lower bound alone, hence the second condition. NaN fails the first.
  const accuracy = parseGeolocationNumber(
    value.precisao_metros,
    (meters) => meters >= 0 && Number.isFinite(meters),
    'precisao_metros',
  );
  // Testing the latitude is enough, because the check for pairs has already ensured that the
  // longitude is missing with it.
  if (status === 'CAPTURADA' && latitude === null) {
    throwInvalidGeolocation('CAPTURADA status requires finite latitude and longitude.');
  }
  // Compares with null instead of testing for truth, as a latitude or accuracy of 0 is a value
  // too.
  if (status !== 'CAPTURADA' && (latitude !== null || accuracy !== null)) {
    throwInvalidGeolocation('Non-CAPTURADA geolocation status must not carry coordinates or accuracy.');
  }
  const capturedAt = parseGeolocationTimestamp(value.capturado_em, 'capturado_em');
  const attemptedAt = parseGeolocationTimestamp(value.tentativa_em, 'tentativa_em');
  // Absent members become null, except tentativa_em, which is left out if the input left it out or
  // undefined. An explicit null is kept.
  return {
    latitude,
    longitude,
    precisao_metros: accuracy,
    capturado_em: capturedAt,
    ...(value.tentativa_em !== undefined && { tentativa_em: attemptedAt }),
    status_localizacao: status,
    codigo_erro: parseGeolocationErrorCode(value.codigo_erro),
  };
}

export type GeolocationFailureKind =
  | 'NONE'
  | 'CAPTURED'
  | 'LOCATION_DISABLED'
  | 'HISTORICAL_START_MISSING'
  | 'PERMISSION_DENIED'
  | 'TIMEOUT'
  | 'UNSUPPORTED'
  | 'SIGNAL_UNAVAILABLE';

/**
 * Statuses and error codes by kind. The first matching kind is used, so kinds that tell the worker what to do come
 * first.
 */
const FAILURE_MARKS: readonly [GeolocationFailureKind, readonly string[]][] = [
  [
    'LOCATION_DISABLED',
    [
      'LOCATION_DISABLED',
      'GPS_DISABLED',
      'LOCATION_SERVICES_DISABLED',
      'LOCATION_STATE_UNVERIFIABLE',
      'INSECURE_CONTEXT',
    ],
  ],
  ['HISTORICAL_START_MISSING', ['START_WINDOW_INTERRUPTED', 'HISTORICAL_START_GEOLOCATION_MISSING']],
  ['PERMISSION_DENIED', ['PERMISSION_DENIED', 'PERMISSAO_NEGADA', 'PERMISSION_NOT_GRANTED']],
  ['TIMEOUT', ['TIMEOUT']],
  ['UNSUPPORTED', ['NAO_SUPORTADO', 'GEOLOCATION_NOT_SUPPORTED']],
  ['SIGNAL_UNAVAILABLE', ['INDISPONIVEL']],
];

/**
 * The remaining failures, TIMEOUT and SIGNAL_UNAVAILABLE, can pass by themselves, so they don't
 * block.
 */
const BLOCKING_KINDS: readonly GeolocationFailureKind[] = [
  'LOCATION_DISABLED',
  'PERMISSION_DENIED',
  'UNSUPPORTED',
  'HISTORICAL_START_MISSING',
];

type OptionalCapture = GeolocationCapture | null | undefined;

/**
 * Checks the coordinates as well as the status, so a record that claims CAPTURADA without a usable
 * pair doesn't count.
 */
export function hasCapturedCoordinates(capture: OptionalCapture): boolean {
  return (
    capture?.status_localizacao === 'CAPTURADA' &&
    isValidLatitude(capture.latitude) &&
    isValidLongitude(capture.longitude)
  );
}

export function classifyGeolocationCapture(capture: OptionalCapture): GeolocationFailureKind {
  if (!capture) return 'NONE';
  if (hasCapturedCoordinates(capture)) return 'CAPTURED';
  // Normalization trims codes but keeps their case, while the marks are in upper case.
  const code = capture.codigo_erro?.trim().toUpperCase() ?? '';
  // The status or the code may match, and the order of kinds decides between them: INDISPONIVEL
  // with the code TIMEOUT is TIMEOUT, as that kind comes before SIGNAL_UNAVAILABLE.
  const known = FAILURE_MARKS.find(
    ([, marks]) => marks.includes(capture.status_localizacao) || marks.includes(code),
  );
  // An unlisted code still proves a failure and counts as a missing signal. Without a code, as for
  // CAPTURADA with a null latitude, nothing is known to have failed.
  return known?.[0] ?? (code ? 'SIGNAL_UNAVAILABLE' : 'NONE');
}

/** Whether a retry is useless until the worker changes something, such as a permission. */
export function isBlockingGeolocationFailure(capture: OptionalCapture): boolean {
  return BLOCKING_KINDS.includes(classifyGeolocationCapture(capture));
}
