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
    if (signal.aborted) reject(signal.reason);
    signal.addEventListener('abort', () => reject(new Error('aborted')));
  });

test('a photo that takes too long is given up, and its request with it', async () => {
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
  await expect(fetching).rejects.toThrow(AuthenticatedAvatarTimeoutError);
  expect(request?.aborted).toBe(true);
});

test('a wait in vain is remembered, without losing the photo of before', async () => {
  const tooSlow = () => Promise.reject(new AuthenticatedAvatarTimeoutError());
  expect(await fallBackToEarlierPhotoOnTimeout(tooSlow(), undefined)).toBeNull();
  expect(await fallBackToEarlierPhotoOnTimeout(tooSlow(), 'data:')).toBe('data:');
  await expect(fallBackToEarlierPhotoOnTimeout(Promise.reject(new Error('gone')), 'data:')).rejects.toThrow(
    'gone',
  );
});

test('whoever no longer wants the photo ends its request, before it starts or while it runs', async () => {
  await expect(
    fetchAvatarWithTimeout('/foto', hangingFetch, AbortSignal.abort(new Error('gone'))),
  ).rejects.toThrow('gone');
  const screen = new AbortController();
  const fetching = fetchAvatarWithTimeout('/foto', hangingFetch, screen.signal);
  screen.abort();
  await expect(fetching).rejects.toThrow('aborted');
});

const httpFailure = (status: number) =>
  new AxiosError('failed', undefined, undefined, null, { status } as AxiosResponse);

test.each([
  ['no connection', 0, new AxiosError('Network Error'), true],
  ['a server in trouble', 0, httpFailure(503), true],
  ['a server in trouble again', 1, httpFailure(503), false],
  ['no such photo', 0, httpFailure(404), false],
  ['too slow', 0, new AuthenticatedAvatarTimeoutError(), false],
  ['called off', 0, new CanceledError(), false],
])('%s after %i earlier failures: tried again is %4$s', (_, earlier, failure, again) => {
  expect(shouldRetryAvatarFetch(earlier, failure)).toBe(again);
});

test.each([
  [undefined, '/foto', undefined, false, 'NEUTRAL'],
  ['ana', '/foto', undefined, false, 'NEUTRAL'],
  ['ana', '/foto', 'data:', false, 'PHOTO'],
  ['ana', '/foto', undefined, true, 'INITIALS'],
  ['ana', '/foto', null, false, 'INITIALS'],
  ['ana', null, undefined, false, 'INITIALS'],
])('user %s with address %s, photo %s, failed %s: %s', (userId, url, photo, failed, mode) => {
  expect(avatarDisplayMode(userId, url, photo, failed)).toBe(mode);
});

test.each([
  [' ana  maria souza', 'AM'],
  ['ícaro', 'Í'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});
