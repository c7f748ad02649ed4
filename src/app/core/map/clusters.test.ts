/*
 * Checks how points are grouped by grid cell and how averaged positions are clamped.
 */
import { expect, test } from 'vitest';
import { clusterScreenPoints } from './clusters';

test('groups nearby points on the map into one marker, but keeps single points in their place', () => {
  const points = [
    { id: 'a', x: 51, y: 1 },
    { id: 'b', x: 57, y: 3 },
    { id: 'c', x: 55, y: 55 },
    { id: 'd', x: -1, y: 1 },
    { id: 'e', x: 59, y: 5 },
  ];
  const clusters = clusterScreenPoints(points, (point) => point);
  // The mean of a and c is (53, 28); x is clamped to 36, 20 pixels before the cell's edge at 56.
  expect(clusters.map(({ points: members, x, y }) => [members.map(({ id }) => id).join(''), x, y])).toEqual([
    ['ac', 36, 28],
    ['be', 76, 20],
    // a single point keeps its position
    ['d', -1, 1],
  ]);
});
