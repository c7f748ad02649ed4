import { expect, test } from 'vitest';
import { addAnnouncedExecutions } from './newExecutions';

const shown = { contextKey: 'here', count: 5, exact: true };

test.each([
  ['the first news', null, { contextKey: 'here', count: 2 }, { ...shown, count: 2 }],
  ['more news add up', shown, { contextKey: 'here', count: 3 }, { ...shown, count: 8 }],
  [
    'a count that may be higher stays so',
    shown,
    { contextKey: 'here', count: 3, exact: false },
    { ...shown, count: 8, exact: false },
  ],
  [
    'a known total replaces',
    shown,
    { contextKey: 'here', count: 2, accumulatedCount: 7 },
    { ...shown, count: 7 },
  ],
  ['news for somebody else', shown, { contextKey: 'there', count: 3 }, shown],
  ['no news', shown, { contextKey: 'here', count: 0, accumulatedCount: 9 }, shown],
  ['an empty event', shown, null, shown],
  [
    'the banner of a former Portal',
    { ...shown, contextKey: 'there' },
    { contextKey: 'here', count: 1 },
    { ...shown, count: 1 },
  ],
])('%s', (_, before, news, after) => {
  expect(addAnnouncedExecutions(before, news, 'here')).toEqual(after);
});
