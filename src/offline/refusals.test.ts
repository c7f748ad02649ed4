/*
 * Simulates runs of a send queue whose work is always refused, and checks what each run sends. The
 * clock is a number passed in, so days go by without waiting. Histories from `addRefusal` carry
 * over between runs, while a new `RefusalBackoff` starts each run's count of refusals in a row at
 * zero.
 */
import { expect, test } from 'vitest';
import { addRefusal, compareByLastRefusal, RefusalBackoff, type RefusalHistory } from './refusals';

const MINUTE = 60_000;

/** Returns the minutes at which refused work is sent, if there is a run every three minutes. */
function triesWithin(days: number): number[] {
  const tries: number[] = [];
  let refused: RefusalHistory | undefined;
  for (let minute = 0; minute < days * 24 * 60; minute += 3) {
    const now = minute * MINUTE;
    if (!new RefusalBackoff(() => now).canSendNow(refused)) continue;
    refused = addRefusal(refused, now);
    tries.push(minute);
  }
  return tries;
}

test('if the server refuses work, retries it with a growing backoff, but at least once a day', () => {
  const tries = triesWithin(10);
  // The pauses of 2, 4, 8, 16 and 32 minutes last until the next run: 8 minutes after minute 9 is
  // 17, so the run at 18 sends.
  expect(tries.slice(0, 6)).toEqual([0, 3, 9, 18, 36, 69]);
  const [last = 0, before = 0] = tries.reverse();
  expect(last - before).toBe(24 * 60);
});

test('retries refused work at once if the clock was set back', () => {
  // Nine refusals without a status would mean a pause of ten minutes, but the time since the last
  // one is negative here.
  expect(new RefusalBackoff(() => 0).canSendNow({ times: 9, last: MINUTE })).toBe(true);
});

/** Returns what one run sends if the server refuses everything. */
function sendRefusedQueue(
  queue: Record<string, RefusalHistory | undefined>,
  now: number,
  status?: number,
): string[] {
  const backoff = new RefusalBackoff(() => now);
  return Object.keys(queue)
    .sort((one, other) => compareByLastRefusal(queue[one], queue[other]))
    .filter((piece) => {
      if (!backoff.canSendNow(queue[piece])) return false;
      queue[piece] = addRefusal(queue[piece], now, status);
      backoff.recordSendResult('refused');
      return true;
    });
}

test('stops retrying after three refusals in a row, and continues with the rest in the next run', () => {
  const now = 60 * MINUTE;
  const queue: Record<string, RefusalHistory | undefined> = { new: undefined };
  for (let age = 1; age <= 6; age += 1) {
    queue[`${age}`] = { times: 1, last: now - age * 5 * MINUTE, status: 422 };
  }
  expect(sendRefusedQueue(queue, now)).toEqual(['new', '6', '5']);
  // At the same `now`, the work just sent is still backing off, and being skipped doesn't count
  // towards the three.
  expect(sendRefusedQueue(queue, now)).toEqual(['4', '3', '2']);
  expect(sendRefusedQueue(queue, now)).toEqual(['1']);
});

test('after ten hours of status 500, still retries everything within 15 minutes', () => {
  const queue = Object.fromEntries(Array.from({ length: 7 }, (_, place) => [`${place}`, undefined]));
  let now = 0;
  const sentWithin = (minutes: number) => {
    const sent = new Set<string>();
    for (const end = now + minutes * MINUTE; now < end; now += 3 * MINUTE) {
      for (const piece of sendRefusedQueue(queue, now, 500)) sent.add(piece);
    }
    return sent.size;
  };
  sentWithin(10 * 60);
  // A fault pauses work for ten minutes at most, and five runs with up to three refusals each have
  // room for all seven.
  expect(sentWithin(15)).toBe(7);
  // Changing from 500 to 422 restarts the count at one, so the pause is two minutes, not a day.
  const refused = addRefusal(queue[0], now, 422);
  expect(new RefusalBackoff(() => now + 3 * MINUTE).canSendNow(refused)).toBe(true);
});
