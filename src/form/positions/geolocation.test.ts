/*
 * Covers the path of a captured position: whether a form requires one, whether its record is
 * valid, and how a failure is classified. The captured and failed records are the sound starting
 * points, and most rows change one or two members to reach a certain error or kind.
 */
import { describe, expect, it } from 'vitest';
import type { GeolocationCapture } from '../records/executionRecords';
import {
  classifyGeolocationCapture,
  geolocationRequiredAt,
  isBlockingGeolocationFailure,
  normalizeGeolocationCapture,
} from './geolocation';

/**
 * The nine decimals of the second are the most that the timestamp check accepts.
 */
const captured: GeolocationCapture = {
  latitude: -23.55,
  longitude: -46.63,
  precisao_metros: 12,
  capturado_em: '2025-03-05T09:00:00.123456789-03:00',
  status_localizacao: 'CAPTURADA',
  codigo_erro: null,
};

/**
 * Leaves out tentativa_em, which normalization adds only if the input has it.
 */
const failed = (
  status_localizacao: GeolocationCapture['status_localizacao'],
  codigo_erro: string | null,
) => ({
  latitude: null,
  longitude: null,
  precisao_metros: null,
  capturado_em: null,
  status_localizacao,
  codigo_erro,
});

it('requires the worker’s position at start or finish if the form asks for it, but not for corrections', () => {
  expect(geolocationRequiredAt('EXIGE_FINALIZACAO', 'START')).toBe(false);
  expect(geolocationRequiredAt('EXIGE_FINALIZACAO', 'FINISH')).toBe(true);
  expect(geolocationRequiredAt('EXIGE_INICIO_E_FINALIZACAO', 'START')).toBe(true);
  // The exemption wins even over the strictest mode.
  expect(geolocationRequiredAt('EXIGE_INICIO_E_FINALIZACAO', 'FINISH', true)).toBe(false);
  expect(geolocationRequiredAt(undefined, 'FINISH')).toBe(false);
});

describe('validating a position', () => {
  it('fills the missing fields of a captured position with null', () => {
    expect(normalizeGeolocationCapture(captured)).toEqual(captured);
    // The blank error code becomes null, while tentativa_em stays in the result because the key
    // was given, though its value is null.
    expect(
      normalizeGeolocationCapture({ status_localizacao: 'TIMEOUT', tentativa_em: null, codigo_erro: ' ' }),
    ).toEqual({
      ...failed('TIMEOUT', null),
      tentativa_em: null,
    });
    expect(normalizeGeolocationCapture(undefined)).toBeNull();
  });

  // The checks run in a fixed order, so each value has to pass those before the one it is meant
  // for. Without any coordinates, CAPTURADA passes the check for pairs and fails at its own. An
  // accuracy of 0 is still a value, so a failed capture may not carry it. Month 13 fits the
  // timestamp pattern and is caught only when the date is parsed.
  it.each([
    [[], 'Geolocation capture must be an object.'],
    [{ ...captured, altitude: 700 }, 'Unexpected geolocation field: altitude'],
    [{ ...captured, status_localizacao: 'OK' }, 'Invalid geolocation status_localizacao.'],
    [{ ...captured, longitude: null }, 'Latitude and longitude must both be present or both be null.'],
    [{ ...captured, latitude: 91 }, 'Invalid geolocation latitude.'],
    [{ ...captured, longitude: '-46.63' }, 'Invalid geolocation longitude.'],
    [{ ...captured, precisao_metros: -1 }, 'Invalid geolocation precisao_metros.'],
    [{ status_localizacao: 'CAPTURADA' }, 'CAPTURADA status requires finite latitude and longitude.'],
    [
      { status_localizacao: 'PERMISSAO_NEGADA', precisao_metros: 0 },
      'Non-CAPTURADA geolocation status must not carry coordinates or accuracy.',
    ],
    [{ ...captured, capturado_em: '2025-03-05T09:00:00' }, 'Invalid geolocation capturado_em timestamp.'],
    [{ ...captured, tentativa_em: '2025-13-05T09:00:00Z' }, 'Invalid geolocation tentativa_em timestamp.'],
    [{ ...captured, codigo_erro: 'A'.repeat(101) }, 'Geolocation codigo_erro exceeds 100 characters.'],
  ])('refuses the captured position %o with the error “%s”', (value, message) => {
    const refusal = expect.objectContaining({ code: 'INVALID_GEOLOCATION_CAPTURE', message });
    expect(() => normalizeGeolocationCapture(value)).toThrow(refusal);
  });
});

// The earliest kind in the list wins: the status TIMEOUT with the code PERMISSION_DENIED counts as
// a denied permission. Codes are compared trimmed and in upper case, as gps_disabled shows.
// POSITION_UNAVAILABLE is no listed code, so the status INDISPONIVEL decides there.
it.each([
  [captured, 'CAPTURED', false],
  [{ ...captured, latitude: null }, 'NONE', false],
  [failed('INDISPONIVEL', ' gps_disabled '), 'LOCATION_DISABLED', true],
  [failed('INDISPONIVEL', 'START_WINDOW_INTERRUPTED'), 'HISTORICAL_START_MISSING', true],
  [failed('TIMEOUT', 'PERMISSION_DENIED'), 'PERMISSION_DENIED', true],
  [failed('INDISPONIVEL', 'TIMEOUT'), 'TIMEOUT', false],
  [failed('NAO_SUPORTADO', null), 'UNSUPPORTED', true],
  [failed('INDISPONIVEL', 'POSITION_UNAVAILABLE'), 'SIGNAL_UNAVAILABLE', false],
  [null, 'NONE', false],
])('classifies the captured position %o as %s', (capture, kind, isBlocking) => {
  expect(classifyGeolocationCapture(capture)).toBe(kind);
  expect(isBlockingGeolocationFailure(capture)).toBe(isBlocking);
});
