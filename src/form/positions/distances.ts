/** Coordinates of targets and of captured positions, and the distance between them. */
import { isRecord } from '../../text/data/records';
import type { GeolocationCapture } from '../records/executionRecords';

export interface Coordinates {
  latitude: number;
  longitude: number;
}

const EARTH_RADIUS_METERS = 6_371_000;

/** Accepts a number or its text. Returns null for an empty text, which JavaScript would convert to 0. */
export function readCoordinate(value: unknown, min: number, max: number): number | null {
  const coordinate = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof coordinate === 'number' && coordinate >= min && coordinate <= max ? coordinate : null;
}

export function parseCoordinates(givenLatitude: unknown, givenLongitude: unknown): Coordinates | null {
  const latitude = readCoordinate(givenLatitude, -90, 90);
  const longitude = readCoordinate(givenLongitude, -180, 180);
  return latitude === null || longitude === null ? null : { latitude, longitude };
}

export function isValidLatitude(value: unknown): value is number {
  return typeof value === 'number' && Math.abs(value) <= 90;
}

export function isValidLongitude(value: unknown): value is number {
  return typeof value === 'number' && Math.abs(value) <= 180;
}

/**
 * Accepts executions and targets. The position that was stored with an execution takes precedence over the target's
 * current one.
 */
export function targetRegisteredCoordinates(record: unknown): Coordinates | null {
  if (!isRecord(record)) return null;
  const position = record.alvo_localizacao;
  // a record with `status_localizacao` is a capture of the worker's position, not the target's
  const isTarget =
    record.status === 'COORDENADAS_CADASTRADAS' ||
    ('latitude' in record && 'longitude' in record && !('status_localizacao' in record));
  return (
    (isRecord(position) && position.status === 'COORDENADAS_CADASTRADAS'
      ? parseCoordinates(position.latitude, position.longitude)
      : null) ??
    parseCoordinates(record.alvo_cadastro_latitude, record.alvo_cadastro_longitude) ??
    parseCoordinates(record.alvo_latitude, record.alvo_longitude) ??
    parseCoordinates(record.local_latitude, record.local_longitude) ??
    (isTarget ? parseCoordinates(record.latitude, record.longitude) : null)
  );
}

/** Distance along the earth's surface, rounded to centimetres; null if a point is missing. */
export function haversineDistanceMeters(
  latitude1: unknown,
  longitude1: unknown,
  latitude2: unknown,
  longitude2: unknown,
): number | null {
  const from = parseCoordinates(latitude1, longitude1);
  const to = parseCoordinates(latitude2, longitude2);
  if (!from || !to) return null;
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  const haversine = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2;
  const h =
    haversine(to.latitude - from.latitude) +
    Math.cos(radians(from.latitude)) *
      Math.cos(radians(to.latitude)) *
      haversine(to.longitude - from.longitude);
  const meters = 2 * EARTH_RADIUS_METERS * Math.atan2(Math.sqrt(h), Math.sqrt(Math.max(0, 1 - h)));
  return Math.round(meters * 100) / 100;
}

export function distanceToTarget(
  capture: Partial<GeolocationCapture> | null | undefined,
  target: unknown,
): number | null {
  const position = targetRegisteredCoordinates(target);
  if (!capture || !position || (capture.status_localizacao ?? 'CAPTURADA') !== 'CAPTURADA') return null;
  return haversineDistanceMeters(capture.latitude, capture.longitude, position.latitude, position.longitude);
}

/** Formats "850 m" or "1,23 km". */
export function formatDistance(meters: number | null | undefined): string | null {
  if (meters == null || !Number.isFinite(meters) || meters < 0) return null;
  if (meters < 1000) return `${Math.round(meters)} m`;
  return `${(meters / 1000).toFixed(2).replace('.', ',')} km`;
}
