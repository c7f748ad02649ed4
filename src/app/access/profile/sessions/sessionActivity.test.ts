/*
 * Checks the wording of a session's last activity.
 */
import { expect, it } from 'vitest';
import { sessionActivityAgo } from './sessionActivity';

const now = Date.parse('2026-03-10T12:00:00Z');

// A time slightly ahead counts as now, and 90 minutes are rounded down to one hour.
it.each([
  ['2026-03-10T12:05:00Z', 'agora'],
  ['2026-03-10T11:59:30Z', 'agora'],
  ['2026-03-10T10:30:00Z', 'há 1 h'],
  ['2026-03-08T11:00:00Z', 'há 2 dias'],
])('a session last used at %s was active %s', (time, ago) => {
  expect(sessionActivityAgo(time, now)).toBe(ago);
});
