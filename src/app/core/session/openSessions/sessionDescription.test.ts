/*
 * Checks the wording of a session's last activity against a fixed time, so the results don't
 * depend on the clock.
 */
import { expect, test } from 'vitest';
import { relativeActivityTime, sessionActivityAgo } from './sessionDescription';

const now = Date.parse('2025-03-05T12:00:00.000Z');

test.each([
  [-5, 'agora mesmo'],
  [59, 'há 59 min'],
  [60, 'há 1 h'],
  [1_439, 'há 23 h'],
  [1_440, 'há 1 dia'],
  [2_880, 'há 2 dias'],
])('describes a session’s last activity %i minutes ago as "%s"', (minutes, expected) => {
  // Units are rounded down: 1,439 minutes are 23 full hours, and one minute more makes a day.
  expect(relativeActivityTime(new Date(now - minutes * 60_000).toISOString(), now)).toBe(expected);
  expect(relativeActivityTime('ontem', now)).toBe('recentemente');
});

test.each([
  ['2025-03-05T12:05:00Z', 'agora'],
  ['2025-03-05T11:59:30Z', 'agora'],
  ['2025-03-05T10:30:00Z', 'há 1 h'],
])('at 12:00, shows a session that was last used at %s as active "%s"', (time, ago) => {
  expect(sessionActivityAgo(time, now)).toBe(ago);
});
