/*
 * Checks the rules for showing and reloading an illustration with two tables of cases. The first
 * merges each row into a common starting state and compares the image URL or message that results,
 * and the second checks whether a failed load is tried again.
 */
import { expect, test } from 'vitest';
import {
  decideIllustrationDisplay,
  ILLUSTRATION_NOT_ON_DEVICE_TEXT,
  ILLUSTRATION_UNAVAILABLE_TEXT,
  type IllustrationSources,
  shouldRetryIllustrationLoad,
} from './illustrationDisplay';

/**
 * An illustration exists and there is a connection, but no image has been found and nothing has
 * failed. Each row states only what differs from this.
 */
const NOTHING_YET: IllustrationSources = {
  hasReference: true,
  isOffline: false,
  localMissing: false,
  remoteError: false,
  imageLoadFailed: false,
};

test.each<[string, Partial<IllustrationSources>, string]>([
  ['no illustration', { hasReference: false, localUrl: 'blob:local' }, 'hidden'],
  ['still loading', {}, 'hidden'],
  ['on phone and server', { localUrl: 'blob:local', remoteUrl: 'blob:remote' }, 'blob:local'],
  ['on the phone, without a connection', { localUrl: 'blob:local', isOffline: true }, 'blob:local'],
  ['only on the server', { remoteUrl: 'blob:remote' }, 'blob:remote'],
  ['damaged image', { remoteUrl: 'blob:r', imageLoadFailed: true }, ILLUSTRATION_UNAVAILABLE_TEXT],
  ['refused by the server', { remoteError: true }, ILLUSTRATION_UNAVAILABLE_TEXT],
  ['not on the phone, without a connection', { isOffline: true }, ILLUSTRATION_NOT_ON_DEVICE_TEXT],
  [
    'on neither phone nor server, without a connection',
    { isOffline: true, localMissing: true },
    ILLUSTRATION_UNAVAILABLE_TEXT,
  ],
])('shows a question’s illustration, or a message if it is unavailable: %s', (_, known, shown) => {
  const decision = decideIllustrationDisplay({ ...NOTHING_YET, ...known });
  // Compares the last property of the decision: `url` for an image, `message` for an unavailable
  // one, and `kind` itself for `hidden`, which has nothing else. This works only while `kind`
  // comes first in the returned objects.
  expect(Object.values(decision).at(-1)).toBe(shown);
});

// The number counts the retries already made: after 1, a status of 500 allows another, and after 2
// it doesn't. The status may be in `response` or on the failure itself, and an error without one
// is retried.
test.each([
  [0, { response: { status: 404 }, isAxiosError: true }, false],
  [0, { status: 403 }, false],
  [1, { response: { status: 500 }, isAxiosError: true }, true],
  [2, { response: { status: 500 }, isAxiosError: true }, false],
  [0, new Error('Network Error'), true],
])('after %i retries and the error %j, loads an image again (expected: %s)', (retries, failure, expected) => {
  expect(shouldRetryIllustrationLoad(retries, failure)).toBe(expected);
});
