/*
 * Checks, with the device set to Manaus, that 02:05 UTC is shown as 22:05 of the day before.
 */
import { expect, test, vi } from 'vitest';
import { formatDateTimePtBr } from './deviceDateTime';

vi.hoisted(() => {
  process.env.TZ = 'America/Manaus';
});

test.each([
  ['2024-05-03T02:05:00Z', '02/05/2024, 22:05'],
  ['yesterday', null],
  ['', null],
  [null, null],
])('shows the time %j as %j in the device’s time zone', (text, expected) => {
  expect(formatDateTimePtBr(text)).toBe(expected);
});
