import { expect, it } from 'vitest';
import {
  distanceToTarget,
  formatDistance,
  haversineDistanceMeters,
  targetRegisteredCoordinates,
} from './distances';

const here = { latitude: -23.55, longitude: -46.63 };
const registered = { status: 'COORDENADAS_CADASTRADAS', ...here };

it.each([
  ['the frozen position', { alvo_localizacao: registered, alvo_latitude: 1, alvo_longitude: 1 }, here],
  [
    "the target's own, as text",
    {
      alvo_localizacao: { ...registered, status: 'SEM_LOCALIZACAO' },
      alvo_latitude: '-23.55',
      alvo_longitude: '-46.63',
    },
    here,
  ],
  [
    'a pair that is whole',
    { alvo_latitude: 1, alvo_longitude: '', local_latitude: -23.55, local_longitude: -46.63 },
    here,
  ],
  ['a target itself', here, here],
  ['no capture of a worker', { ...here, status_localizacao: 'CAPTURADA' }, null],
  ['nothing out of range', { latitude: 91, longitude: 0 }, null],
])('finds %s', (_, record, expected) => {
  expect(targetRegisteredCoordinates(record)).toEqual(expected);
});

it('measures along the earth, from captures that succeeded only', () => {
  // one degree of latitude is 1/360 of the earth's circumference
  expect(haversineDistanceMeters(0, 0, 1, 0)).toBe(111194.93);
  expect(haversineDistanceMeters(0, 0, 0, 180)).toBe(20015086.8);
  expect(haversineDistanceMeters(null, 0, 1, 0)).toBeNull();
  expect(distanceToTarget({ ...here, status_localizacao: 'CAPTURADA' }, registered)).toBe(0);
  expect(distanceToTarget({ ...here, status_localizacao: 'TIMEOUT' }, registered)).toBeNull();
});

it.each([
  [999.6, '1000 m'],
  [1000, '1,00 km'],
  [1234.5, '1,23 km'],
  [-1, null],
  [null, null],
])('writes %s metres as %s', (meters, expected) => {
  expect(formatDistance(meters)).toBe(expected);
});
