/**
 * Keeps the signed-in user's photo in the query cache when everything else is removed or refetched after a change of
 * access, so that the avatar doesn't flash at each change of Portal.
 */
import type { Query, QueryClient } from '@tanstack/react-query';
import type { SessionUser } from '../../../client/records/account';
import { executionQueryKeys } from '../executions/executionQueries';

type PhotoUser = Pick<SessionUser, 'id' | 'foto_url' | 'foto_updated_at'>;

/** Contains the time of the photo's last change, so a new photo gets its own cache entry. */
export function avatarQueryKey(userId: string | undefined, photoUpdatedAt: string | null | undefined) {
  return ['authenticated-user-photo', userId, photoUpdatedAt] as const;
}

export function isSamePhotoUser(a: PhotoUser | null | undefined, b: PhotoUser | null | undefined): boolean {
  return !!a && !!b && a.id === b.id && a.foto_url === b.foto_url && a.foto_updated_at === b.foto_updated_at;
}

export function removeAvatarEntry(cache: QueryClient, user: PhotoUser | null | undefined): void {
  if (user?.id) cache.removeQueries({ queryKey: avatarQueryKey(user.id, user.foto_updated_at), exact: true });
}

type Person = PhotoUser | null | undefined;

/**
 * Removes all cached data of the former user or Portal after a sign-out or a change of Portal. Only an unchanged photo
 * stays.
 */
export function pruneQueryCacheKeepingAvatar(cache: QueryClient, before: Person, after: Person): void {
  cache.removeQueries({ predicate: createNonAvatarQueryFilter(before, after) });
  cache.getMutationCache().clear();
}

/**
 * Refetches the data on screen after a change of the user's permissions. It isn't removed from the cache, as the screen
 * would then miss all later updates.
 */
export function refreshQueryCacheKeepingAvatar(cache: QueryClient, before: Person, after: Person): void {
  const isOld = createNonAvatarQueryFilter(before, after);
  cache.removeQueries({ type: 'inactive', predicate: isOld });
  // cached executions lack the newest answers, so the open one must be loaded again
  cache.removeQueries({ queryKey: executionQueryKeys.structures });
  cache.invalidateQueries({ predicate: isOld });
}

function createNonAvatarQueryFilter(before: Person, after: Person): (query: Query) => boolean {
  if (!after || !isSamePhotoUser(before, after)) return () => true;
  const kept = avatarQueryKey(after.id, after.foto_updated_at);
  return ({ queryKey }) =>
    queryKey.length !== kept.length || kept.some((part, index) => queryKey[index] !== part);
}
