/*
 * Checks how a target's position is picked from differently shaped records, how far it is from a
 * captured position, and how that distance is shown. Expected distances are exact because the
 * tested code rounds to centimetres.
 */
import { expect, it } from 'vitest';
import {
  distanceToTarget,
  formatDistance,
  haversineDistanceMeters,
  targetRegisteredCoordinates,
} from './distances';

const here = { latitude: -23.55, longitude: -46.63 };
const registered = { status: 'COORDENADAS_CADASTRADAS', ...here };

// The empty longitude voids its whole pair, so the local coordinates are used instead of a mix of
// both.
it.each([
  ['its copy in an execution', { alvo_localizacao: registered, alvo_latitude: 1, alvo_longitude: 1 }, here],
  [
    'an execution with coordinates as text',
    {
      alvo_localizacao: { ...registered, status: 'SEM_LOCALIZACAO' },
      alvo_latitude: '-23.55',
      alvo_longitude: '-46.63',
    },
    here,
  ],
  [
    'an execution with one incomplete pair of coordinates',
    { alvo_latitude: 1, alvo_longitude: '', local_latitude: -23.55, local_longitude: -46.63 },
    here,
  ],
  ['a target', here, here],
  ['a worker’s position', { ...here, status_localizacao: 'CAPTURADA' }, null],
  ['an invalid position', { latitude: 91, longitude: 0 }, null],
])('reads the position of a target from %s as $2', (_, record, expected) => {
  expect(targetRegisteredCoordinates(record)).toEqual(expected);
});

it('measures the distance to a target, but only from a successfully captured position', () => {
  // one degree of latitude is 1/360 of the earth's circumference
  expect(haversineDistanceMeters(0, 0, 1, 0)).toBe(111194.93);
  // Half the circumference: pi times the radius of 6,371,000 m.
  expect(haversineDistanceMeters(0, 0, 0, 180)).toBe(20015086.8);
  expect(haversineDistanceMeters(null, 0, 1, 0)).toBeNull();
  expect(distanceToTarget({ ...here, status_localizacao: 'CAPTURADA' }, registered)).toBe(0);
  expect(distanceToTarget({ ...here, status_localizacao: 'TIMEOUT' }, registered)).toBeNull();
});

// 999.6 is still below 1000 when the unit is chosen and is rounded afterwards, hence 1000 m
// instead of 1,00 km.
it.each([
  [999.6, '1000 m'],
  [1000, '1,00 km'],
  [1234.5, '1,23 km'],
  [-1, null],
  [null, null],
])('formats a distance of %s metres as %s', (meters, expected) => {
  expect(formatDistance(meters)).toBe(expected);
});
