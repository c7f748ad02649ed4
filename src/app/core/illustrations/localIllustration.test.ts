import { beforeEach, expect, test, vi } from 'vitest';
import type { CachedIllustration } from '../../../offline/illustrations/illustrationCache';
import { type LocalIllustration, NO_LOCAL_ILLUSTRATION, watchLocalIllustration } from './localIllustration';

// Reduces the vault module to the event name that the watcher imports, so a plain `unlocked` event
// starts another read.
vi.mock('../../../offline/vault/authorizedVault', () => ({ VAULT_UNLOCKED_EVENT: 'unlocked' }));

const HOUR = 3_600_000;

/**
 * `expiresAt` is in seconds, unlike `Date.now()`. With -1 hours it lies an hour in the past, and
 * with `NaN` it is `NaN` too.
 */
function cachedIllustration(text: string, hours = 1): CachedIllustration {
  const expiresAt = (Date.now() + hours * HOUR) / 1000;
  return { bytes: new TextEncoder().encode(text), mime: 'image/png', expiresAt };
}

/** Watches an illustration whose reads are resolved by the test, in any order. */
function startWatching() {
  const shown: LocalIllustration[] = [];
  const finishReads: ((held: CachedIllustration | null) => Promise<void>)[] = [];
  const read = () =>
    new Promise<CachedIllustration | null>((resolve) => {
      // Advancing by 0 ms lets the waiting promise callbacks run. Once this function is awaited,
      // the watcher has already shown or dropped the result.
      finishReads.push(async (held) => {
        resolve(held);
        await vi.advanceTimersByTimeAsync(0);
      });
    });
  const stop = watchLocalIllustration(read, (illustration) => shown.push(illustration));
  return { shown, endings: finishReads, stop };
}

/** Object URLs that aren't revoked yet. */
let activeUrls: Set<string>;

beforeEach(() => {
  vi.useFakeTimers();
  // A new target for each test leaves behind the listeners of watches that the former test didn't
  // stop.
  vi.stubGlobal('window', new EventTarget());
  activeUrls = new Set();
  let count = 0;
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => {
    count += 1;
    activeUrls.add(`blob:${count}`);
    return `blob:${count}`;
  });
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((url) => void activeUrls.delete(url));
});

test('hides a question’s illustration when the phone’s permission to work offline expires', async () => {
  const { shown, endings } = startWatching();
  await endings[0]?.(cachedIllustration('front'));
  expect(shown.at(-1)?.url).toBe('blob:1');
  // One second before the expiry, the URL must still be usable. The next step completes the hour,
  // at which the timer hides the image and revokes the URL.
  await vi.advanceTimersByTimeAsync(HOUR - 1000);
  expect(activeUrls.size).toBe(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown.at(-1)).toEqual(NO_LOCAL_ILLUSTRATION);
  expect(activeUrls.size).toBe(0);
});

test.each([
  ['has expired', -1],
  ['has no valid expiry date', Number.NaN],
])('shows no illustration if the phone’s permission to work offline %s', async (_, hours) => {
  const { shown, endings } = startWatching();
  await endings[0]?.(cachedIllustration('front', hours));
  // A single entry proves that the image didn't appear even briefly. `NaN` is covered because the
  // watcher asks whether the remaining time is above 0, which is false for `NaN`.
  expect(shown).toEqual([NO_LOCAL_ILLUSTRATION]);
});

test('keeps an illustration on screen while it is read from the phone again', async () => {
  const { shown, endings, stop } = startWatching();
  await endings[0]?.(cachedIllustration('front'));
  window.dispatchEvent(new Event('tovalin-offline-authorization'));
  window.dispatchEvent(new Event('unlocked'));
  expect(shown).toHaveLength(1);
  // Both events started a read, at indexes 1 and 2. The newer one ends first and finds nothing,
  // which hides the image. The older one then brings an image, which must be dropped because its
  // read number is outdated.
  await endings[2]?.(null);
  await endings[1]?.(cachedIllustration('front'));
  expect(shown.at(-1)).toEqual(NO_LOCAL_ILLUSTRATION);

  // Starts a fourth read that is still running when the watch stops. Its result must neither be
  // shown nor leave an object URL behind, and the last event must not start a fifth read.
  window.dispatchEvent(new Event('unlocked'));
  stop();
  await endings[3]?.(cachedIllustration('front'));
  window.dispatchEvent(new Event('unlocked'));
  expect([shown.length, endings.length, activeUrls.size]).toEqual([2, 4, 0]);
});

test('reads at most two of a form’s images at a time, and none that are no longer on screen', async () => {
  const images = [1, 2, 3, 4].map(startWatching);
  const startedReads = () => images.map(({ endings }) => endings.length);
  // The third and fourth images have asked for a read, but wait until one of the two running reads
  // ends.
  expect(startedReads()).toEqual([1, 1, 0, 0]);
  await images[0]?.endings[0]?.(cachedIllustration('front'));
  expect(startedReads()).toEqual([1, 1, 1, 0]);
  // Stops the fourth image while it waits. When its turn comes, its read number is outdated, so
  // `read` isn't called and its count stays 0.
  images[3]?.stop();
  await images[1]?.endings[0]?.(cachedIllustration('back'));
  await images[2]?.endings[0]?.(cachedIllustration('shelf'));
  expect(startedReads()).toEqual([1, 1, 1, 0]);
});
