/*
 * Checks which executions are announced, and with what numbers, when they arrive by push message
 * or in a newly read list. Both ways record ids under the same context key, so an execution that
 * one has announced isn't announced by the other. Most tests read several lists in a row through
 * look, where each result depends on the lists and messages before it. The last test feeds single
 * messages through the schema and compares the resulting counts.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../client/testBrowser';
import { pushMessage } from '../../native/events';
import { parse } from '../../text/data/schema';
import { announceNewExecutions, receivePushMessage } from './newExecutionAnnouncements';

/**
 * Must equal the key that openPhone's default scope yields, or messages and lists in these tests
 * would not share their known ids.
 */
const contextKey = 'server:portal:ana';

/** Counts announced executions like the Android shell. `look` reads a new list, and returns how many are announced. */
function openPhone(usuarioId = 'ana') {
  let total = 0;
  const phone = {
    consumeDeliveredPushExecutions: vi.fn(async () => ({ executionIds: [] as string[] })),
    showNewExecutionsNotification: vi.fn(async ({ count }: { count: number; suppressTray: boolean }) => {
      total += count;
      return { deltaAdded: count, totalCount: total, exact: true, displayChanged: true };
    }),
  };
  const scope = { serverId: 'server', empresaId: 'portal', usuarioId };
  // look passes this same object each time, so a test can replace isListInView between two lists.
  const watch = { phone, scope, isListInView: () => false, isStale: () => false };
  const look = async (ids: string[], createdHere: string[] = []) => {
    const routine = ids.map((id) => ({ id }));
    // Turns null, which means nothing to announce, into 0.
    return (await announceNewExecutions(watch, routine, createdHere))?.count ?? 0;
  };
  return { phone, watch, look };
}

/**
 * Numbers the ids consecutively: ids(2, 100) gives e100 and e101.
 */
const ids = (count: number, from = 0) => Array.from({ length: count }, (_, index) => `e${from + index}`);

beforeEach(() => stubBrowser());

test('announces only executions that are new since the first list and weren’t created on this phone', async () => {
  const { look, phone, watch } = openPhone();
  // The first list only sets the starting point, so neither "a" nor "b" is announced.
  expect(await look(['a', 'b'])).toBe(0);
  expect(await look(['a', 'b', 'own', 'c'], ['own'])).toBe(1);
  // "own" is no longer passed as created here, yet stays silent, as the previous look has marked
  // it as known.
  expect(await look(['a', 'b', 'own', 'c'])).toBe(0);
  expect(await look([])).toBe(0);
  watch.isListInView = () => true;
  // "c" was announced before; "a" never was, so it counts as new when it returns
  expect(await look(['c', 'own', 'a'])).toBe(1);
  const notifications = phone.showNewExecutionsNotification.mock.calls;
  // Five lists lead to just two notifications, because the phone isn't called when the count is 0.
  // The second is kept out of the tray, as the list is in view by then.
  expect(notifications).toMatchObject([[{ suppressTray: false }], [{ suppressTray: true }]]);
});

test('doesn’t announce an execution again that a push message has already announced', async () => {
  const { look, phone } = openPhone();
  // The message carries no number, so its single id is counted.
  expect(receivePushMessage({ contextKey, executionIds: ['b'] })).toMatchObject({ count: 1 });
  expect(await look(['a', 'b', 'c'])).toBe(0);
  // "d" stands for a message that came while the app was closed. It is recorded before the lists
  // are compared, which leaves only "e" as new.
  phone.consumeDeliveredPushExecutions.mockResolvedValueOnce({ executionIds: ['d'] });
  expect(await look(['a', 'b', 'c', 'd', 'e'])).toBe(1);
});

test('doesn’t announce old executions as new when others are removed from a list of thousands', async () => {
  const { look } = openPhone();
  await look(ids(3000));
  // The list now runs from e100 to e2999, all of which were in the first one. The next adds just
  // e3000.
  expect(await look(ids(2900, 100))).toBe(0);
  expect(await look(ids(2901, 100))).toBe(1);
});

test('announces new executions even if the phone’s storage and notifications fail', async () => {
  const { look, phone } = openPhone('bruno');
  // The stored JSON is cut off and can't be parsed. It has to be written before setItem is
  // replaced below, which would throw here too.
  localStorage.setItem('tovalin_notif_baseline_v1:server:portal:bruno', '{"version":1,"initialized":true');
  localStorage.setItem = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  phone.consumeDeliveredPushExecutions.mockRejectedValue(new Error('busy'));
  phone.showNewExecutionsNotification.mockRejectedValue(new Error('busy'));
  expect(await look(['a'])).toBe(0);
  // The starting point from the look before survives although nothing could be stored. With no
  // answer from the phone, the count is the number of new ids, "b" and "c".
  expect(await look(['a', 'b', 'c'])).toBe(2);
});

test('announces a former user’s new executions only after that user has signed in again', async () => {
  const { look, watch, phone } = openPhone();
  await look(['a']);
  // The user has left by the time the phone answers, so the function returns before it marks "b"
  // as known. That is why the last look can still announce it.
  const isStale = () => true;
  expect(await announceNewExecutions({ ...watch, isStale }, [{ id: 'a' }, { id: 'b' }], [])).toBeNull();
  expect(phone.showNewExecutionsNotification).not.toHaveBeenCalled();
  expect(await look(['a', 'b'])).toBe(1);
});

// Missing numbers are filled in from what the message has. Four ids shrink to two once trimmed,
// without duplicates and blanks. A message with only minCount 5 adds 1, to a total of 5.
test.each([
  ['already announced by the phone', { deltaAdded: 0, displayChanged: false }, null],
  [
    'with a total from the phone',
    { deltaAdded: 1, accumulatedCount: 4, exact: false },
    { count: 1, accumulatedCount: 4, exact: false },
  ],
  ['with only ids', { executionIds: ['a', ' a ', 'b', ''] }, { count: 2, accumulatedCount: 2 }],
  ['with only a minimum', { minCount: 5 }, { count: 1, accumulatedCount: 5 }],
  ['without a recipient', { contextKey: '', deltaAdded: 1 }, null],
])('the phone announces $2 after a push message about new executions: %s', (_, message, announcement) => {
  const heard = parse(pushMessage, { contextKey, ...message });
  // receivePushMessage doesn't check the recipient, so for the empty contextKey the null comes
  // from parse.
  const news = heard ? receivePushMessage(heard) : null;
  expect(news).toEqual(announcement && { contextKey, ...announcement });
});
