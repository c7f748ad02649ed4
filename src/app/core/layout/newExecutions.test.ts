/*
 * Checks how one announcement changes the banner, starting from the banner shown before it. The
 * current context is `here` in every case.
 */
import { expect, test } from 'vitest';
import { addAnnouncedExecutions } from './newExecutions';

const shown = { contextKey: 'here', count: 5, exact: true };

// Without a total, the counts add up: 5 + 3 = 8. An `accumulatedCount` of 7 replaces the 5 instead
// of adding to it. A `count` of 0 is rejected before the total is read, so the 9 has no effect. An
// announcement that omits `exact` counts as exact.
test.each([
  ['the first announcement shows the banner', null, { contextKey: 'here', count: 2 }, { ...shown, count: 2 }],
  [
    'a further announcement increases the count',
    shown,
    { contextKey: 'here', count: 3 },
    { ...shown, count: 8 },
  ],
  [
    'the count stays marked as inexact',
    shown,
    { contextKey: 'here', count: 3, exact: false },
    { ...shown, count: 8, exact: false },
  ],
  [
    'a known total replaces the count',
    shown,
    { contextKey: 'here', count: 2, accumulatedCount: 7 },
    { ...shown, count: 7 },
  ],
  ['an announcement for another user changes nothing', shown, { contextKey: 'there', count: 3 }, shown],
  [
    'an announcement without executions changes nothing',
    shown,
    { contextKey: 'here', count: 0, accumulatedCount: 9 },
    shown,
  ],
  ['an empty event changes nothing', shown, null, shown],
  [
    'the banner of another Portal is replaced',
    { ...shown, contextKey: 'there' },
    { contextKey: 'here', count: 1 },
    { ...shown, count: 1 },
  ],
])('the banner about new executions adds up their number: %s', (_, before, news, after) => {
  expect(addAnnouncedExecutions(before, news, 'here')).toEqual(after);
});
