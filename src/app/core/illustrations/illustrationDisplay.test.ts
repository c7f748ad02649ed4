import { expect, test } from 'vitest';
import {
  decideIllustrationDisplay,
  ILLUSTRATION_NOT_ON_DEVICE_TEXT,
  ILLUSTRATION_UNAVAILABLE_TEXT,
  type IllustrationSources,
  shouldRetryIllustrationLoad,
} from './illustrationDisplay';

const NOTHING_YET: IllustrationSources = {
  hasReference: true,
  isOffline: false,
  localMissing: false,
  remoteError: false,
  imageLoadFailed: false,
};

test.each<[string, Partial<IllustrationSources>, string]>([
  ['a question without a picture', { hasReference: false, localUrl: 'blob:local' }, 'hidden'],
  ['the first moment', {}, 'hidden'],
  [
    "the device's own before the server's",
    { localUrl: 'blob:local', remoteUrl: 'blob:remote' },
    'blob:local',
  ],
  ["the device's own without a connection", { localUrl: 'blob:local', isOffline: true }, 'blob:local'],
  ["the server's", { remoteUrl: 'blob:remote' }, 'blob:remote'],
  ['a picture that is none', { remoteUrl: 'blob:r', imageLoadFailed: true }, ILLUSTRATION_UNAVAILABLE_TEXT],
  ['a refusal of the server', { remoteError: true }, ILLUSTRATION_UNAVAILABLE_TEXT],
  ['an unprepared device offline', { isOffline: true }, ILLUSTRATION_NOT_ON_DEVICE_TEXT],
  [
    'a file that the server never had, offline',
    { isOffline: true, localMissing: true },
    ILLUSTRATION_UNAVAILABLE_TEXT,
  ],
])('%s', (_, known, shown) => {
  const decision = decideIllustrationDisplay({ ...NOTHING_YET, ...known });
  expect(Object.values(decision).at(-1)).toBe(shown);
});

test.each([
  [0, { response: { status: 404 }, isAxiosError: true }, false],
  [0, { status: 403 }, false],
  [1, { response: { status: 500 }, isAxiosError: true }, true],
  [2, { response: { status: 500 }, isAxiosError: true }, false],
  [0, new Error('Network Error'), true],
])('after %i retries and %j another one: %s', (retries, failure, expected) => {
  expect(shouldRetryIllustrationLoad(retries, failure)).toBe(expected);
});
