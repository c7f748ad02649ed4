/*
 * Tests the rules for loading a photo and for choosing what the avatar shows, without a network or
 * a component. Fetchers that hang and promises that reject stand in for the request; a short time
 * limit or an abort signal ends the hanging ones. The tables cover the retry, the display mode and
 * the initials, which follow from the arguments alone.
 */
import { AxiosError, type AxiosResponse, CanceledError } from 'axios';
import { expect, test } from 'vitest';
import {
  AuthenticatedAvatarTimeoutError,
  avatarDisplayMode,
  fallBackToEarlierPhotoOnTimeout,
  fetchAvatarWithTimeout,
  initialsOf,
  shouldRetryAvatarFetch,
} from './avatarPhoto';

/** A request without a response, which ends only when it is aborted. */
const hangingFetch = (_url: string, signal: AbortSignal) =>
  new Promise<string>((_, reject) => {
    // A signal that is already aborted fires no further `abort` event, so the listener alone would
    // leave the promise pending.
    if (signal.aborted) reject(signal.reason);
    // Rejects with an error of its own, so that a test can tell it from the timeout and from the
    // signal's reason.
    signal.addEventListener('abort', () => reject(new Error('aborted')));
  });

test('aborts the request for a user’s photo when it exceeds the time limit', async () => {
  let request: AbortSignal | undefined;
  const fetching = fetchAvatarWithTimeout(
    '/foto',
    (url, signal) => {
      request = signal;
      return hangingFetch(url, signal);
    },
    undefined,
    5,
  );
  // The abort makes the fetcher reject as well, with `aborted`. The timeout error must win,
  // because the fallback to the earlier photo recognises only that one.
  await expect(fetching).rejects.toThrow(AuthenticatedAvatarTimeoutError);
  expect(request?.aborted).toBe(true);
});

test('if a user’s photo isn’t loaded in time, returns the earlier photo, or null if there is none', async () => {
  const tooSlow = () => Promise.reject(new AuthenticatedAvatarTimeoutError());
  expect(await fallBackToEarlierPhotoOnTimeout(tooSlow(), undefined)).toBeNull();
  expect(await fallBackToEarlierPhotoOnTimeout(tooSlow(), 'data:')).toBe('data:');
  // Other failures are passed on, even though there is an earlier photo.
  await expect(fallBackToEarlierPhotoOnTimeout(Promise.reject(new Error('gone')), 'data:')).rejects.toThrow(
    'gone',
  );
});

test('aborts the request for a user’s photo when the caller cancels it', async () => {
  // Cancelled before the start: the caller's reason reaches the inner signal, and the fetcher
  // rejects with it.
  await expect(
    fetchAvatarWithTimeout('/foto', hangingFetch, AbortSignal.abort(new Error('gone'))),
  ).rejects.toThrow('gone');
  // Cancelled during the request: here the abort has to be passed on by the listener, well before
  // the default limit of 3 s.
  const screen = new AbortController();
  const fetching = fetchAvatarWithTimeout('/foto', hangingFetch, screen.signal);
  screen.abort();
  await expect(fetching).rejects.toThrow('aborted');
});

const httpFailure = (status: number) =>
  new AxiosError('failed', undefined, undefined, null, { status } as AxiosResponse);

// Only a first failure is retried: status 503 gives `true` after 0 earlier failures and `false`
// after 1.
test.each([
  ['a lost connection', 0, new AxiosError('Network Error'), true],
  ['status 503', 0, httpFailure(503), true],
  ['status 503', 1, httpFailure(503), false],
  ['status 404', 0, httpFailure(404), false],
  ['a timeout', 0, new AuthenticatedAvatarTimeoutError(), false],
  ['a cancelled request', 0, new CanceledError(), false],
])('retries a photo request after %s and %i other failures (expected: $3)', (_, earlier, failure, again) => {
  expect(shouldRetryAvatarFetch(earlier, failure)).toBe(again);
});

// A photo of `undefined` isn't loaded yet, so the avatar stays neutral; `null` means that loading
// ended without one, which settles on the initials.
test.each([
  [undefined, '/foto', undefined, false, 'NEUTRAL'],
  ['ana', '/foto', undefined, false, 'NEUTRAL'],
  ['ana', '/foto', 'data:', false, 'PHOTO'],
  ['ana', '/foto', undefined, true, 'INITIALS'],
  ['ana', '/foto', null, false, 'INITIALS'],
  ['ana', null, undefined, false, 'INITIALS'],
])('for user %s, URL %s, photo %s, load error %s, avatar shows %s', (userId, url, photo, failed, mode) => {
  expect(avatarDisplayMode(userId, url, photo, failed)).toBe(mode);
});

// Only the first two words count, and surplus spaces don't: the first name gives A and M, and
// `souza` adds nothing.
test.each([
  [' ana  maria souza', 'AM'],
  ['ícaro', 'Í'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});
