/*
 * Tests which entries of a real query cache survive a change of access. Each test fills a fresh
 * cache and compares the keys that are left. The refresh test also attaches an observer, which
 * plays the part of a screen showing data.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import {
  avatarQueryKey,
  pruneQueryCacheKeepingAvatar,
  refreshQueryCacheKeepingAvatar,
  removeAvatarEntry,
} from './avatarCache';

const ana = { id: 'ana', foto_url: '/auth/me/foto', foto_updated_at: 'monday' };
const anaWithNewPhoto = { ...ana, foto_updated_at: 'tuesday' };

/**
 * Holds the user's own photo, another user's photo and data that isn't a photo, so that a filter
 * that is too wide or too narrow shows up.
 */
function filledCache() {
  const cache = new QueryClient();
  cache.setQueryData(avatarQueryKey(ana.id, ana.foto_updated_at), 'data:image/webp;base64,AA');
  cache.setQueryData(avatarQueryKey('bia', 'monday'), 'data:image/webp;base64,BB');
  cache.setQueryData(['alvos', 'portal'], []);
  return cache;
}

const keysOf = (cache: QueryClient) =>
  cache
    .getQueryCache()
    .getAll()
    .map(({ queryKey }) => queryKey);

// After the change to `bia`, even her own cached photo goes, as a photo is kept only if the user
// is the same before and after.
test.each([
  ['a Portal switch with the same photo', ana, ana, [avatarQueryKey('ana', 'monday')]],
  ['an update of the photo', ana, anaWithNewPhoto, []],
  ['a change of user', ana, { ...ana, id: 'bia' }, []],
  ['a sign-out', ana, null, []],
])('clears the cache, except for the same user’s unchanged photo, after %s', (_, before, after, kept) => {
  const cache = filledCache();
  pruneQueryCacheKeepingAvatar(cache, before, after);
  expect(keysOf(cache)).toEqual(kept);
});

test('refetches the data on screen after the user’s permissions have changed', async () => {
  const cache = filledCache();
  const photos = ['old', 'new'];
  // Gives another value at the second call, so `new` proves that a refetch took place.
  const queryFn = () => photos.shift();
  const screen = new QueryObserver(cache, { queryKey: ['politica'], queryFn });
  // The subscription makes the query active. Without it, the refresh would remove the entry
  // instead of refetching it.
  const leave = screen.subscribe(() => {});
  await expect.poll(() => screen.getCurrentResult().data).toBe('old');

  refreshQueryCacheKeepingAvatar(cache, ana, ana);
  expect(keysOf(cache)).toEqual([avatarQueryKey('ana', 'monday'), ['politica']]);
  await expect.poll(() => screen.getCurrentResult().data).toBe('new');
  // Shows that the observer still follows the cached entry: had that been removed, this write
  // would create a new entry which the screen doesn't see.
  cache.setQueryData(['politica'], 'saved');
  expect(screen.getCurrentResult().data).toBe('saved');
  leave();
});

test('after the user has uploaded a new photo, removes only the old one from the cache', () => {
  const cache = filledCache();
  removeAvatarEntry(cache, ana);
  expect(keysOf(cache)).toEqual([avatarQueryKey('bia', 'monday'), ['alvos', 'portal']]);
});
