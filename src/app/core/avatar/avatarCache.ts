/**
 * Which entry of the query cache holds the signed-in person's photo, and when it may stay. The cache is
 * emptied whenever access changes; the photo survives as long as person and photo are the same, so that the
 * avatar doesn't flash at every change of Portal.
 */
import type { QueryClient } from '@tanstack/react-query';
import type { SessionUser } from '../../../client/records/account';

type PhotoUser = Pick<SessionUser, 'id' | 'foto_url' | 'foto_updated_at'>;

/** A new photo carries a new time of change, and so gets an entry of its own. */
export function avatarQueryKey(userId: string | undefined, photoUpdatedAt: string | null | undefined) {
  return ['authenticated-user-photo', userId, photoUpdatedAt] as const;
}

export function isSamePhotoUser(a: PhotoUser | null | undefined, b: PhotoUser | null | undefined): boolean {
  return !!a && !!b && a.id === b.id && a.foto_url === b.foto_url && a.foto_updated_at === b.foto_updated_at;
}

export function removeAvatarEntry(cache: QueryClient, user: PhotoUser | null | undefined): void {
  if (user?.id) cache.removeQueries({ queryKey: avatarQueryKey(user.id, user.foto_updated_at), exact: true });
}

export function pruneQueryCacheKeepingAvatar(
  cache: QueryClient,
  before: PhotoUser | null | undefined,
  after: PhotoUser | null | undefined,
): void {
  if (!after || !isSamePhotoUser(before, after)) {
    cache.clear();
    return;
  }
  const kept = avatarQueryKey(after.id, after.foto_updated_at);
  cache.removeQueries({
    predicate: ({ queryKey }) =>
      queryKey.length !== kept.length || kept.some((part, index) => queryKey[index] !== part),
  });
  cache.getMutationCache().clear();
}
