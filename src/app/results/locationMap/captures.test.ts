/*
 * Checks when a missing position gets a notice and with which reason, and which latitudes count as
 * a valid point.
 */
import { expect, test } from 'vitest';
import { isValidCapturePoint, missingCaptureNotice } from './captures';

// The second row shows that the status is trimmed and upper-cased, and that a failed attempt is
// reported even if the position was optional.
test.each([
  [{ required: true, status: 'TIMEOUT', errorCode: null }, 'Início: não capturada (tempo esgotado)'],
  [
    { required: false, status: ' permissao_negada ', errorCode: null },
    'Início: não capturada (permissão negada)',
  ],
  [{ required: true, status: null, errorCode: null }, 'Início: não capturada'],
  [{ required: false, status: 'CAPTURADA', errorCode: null }, ''],
  [null, ''],
])('for the capture status %j, the notice about a missing start position is “%s”', (status, notice) => {
  expect(missingCaptureNotice('Início', false, status)).toBe(notice);
  expect(missingCaptureNotice('Início', true, status)).toBe('');
});

// 90 is the pole and still valid, so the limit is inclusive.
test('rejects a point on the map with an invalid latitude', () => {
  const point = (latitude: number) => ({ latitude, longitude: 0, accuracy: null, timestamp: null });
  expect([point(90), point(91), point(Number.NaN), null].map(isValidCapturePoint)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});
