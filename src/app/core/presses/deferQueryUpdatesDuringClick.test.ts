import { notifyManager, QueryClient, QueryObserver } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { deferQueryUpdatesDuringClick } from './deferQueryUpdatesDuringClick';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  ['ends in a click', ['pointerup', 'click']],
  ['turns into scrolling', ['pointercancel']],
])('while the user presses a button, shows no new data until the press %s', async (_, end) => {
  vi.useFakeTimers();
  // Must come before `deferQueryUpdatesDuringClick`, which attaches its listeners to `window` as
  // soon as it is called.
  vi.stubGlobal('window', new EventTarget());
  const stop = deferQueryUpdatesDuringClick();
  const cache = new QueryClient();
  const shown: unknown[] = [];
  const list = new QueryObserver(cache, { queryKey: ['list'], enabled: false });
  // screens subscribe in the same way
  const leave = list.subscribe(notifyManager.batchCalls(({ data }) => shown.push(data)));
  const respond = (rows: string) => cache.setQueryData(['list'], rows);
  const happen = (type: string) => window.dispatchEvent(new Event(type));
  const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

  respond('before');
  await pass(0);
  happen('pointerdown');
  respond('during');
  // Stays below the limit of 1000 ms. In the click case, `pointerup` follows at 950 ms and
  // restarts the timer with 100 ms, so the update is still held back at 1000 ms, when `click`
  // arrives.
  await pass(900);
  expect(shown).toEqual(['before']);
  for (const type of end) {
    await pass(50);
    expect(shown).toEqual(['before']);
    happen(type);
  }
  await pass(0);
  expect(shown).toEqual(['before', 'during']);

  // a release outside of the page, which fires no event
  happen('pointerdown');
  respond('later');
  await pass(1100);
  expect(shown.at(-1)).toBe('later');
  leave();
  stop();
});
