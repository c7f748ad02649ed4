/**
 * Which entry of the query cache holds the signed-in person's photo, and when it may stay. The cache is
 * emptied or renewed whenever access changes; the photo survives as long as person and photo are the same, so that the
 * avatar doesn't flash at every change of Portal.
 */
import type { Query, QueryClient } from '@tanstack/react-query';
import type { SessionUser } from '../../../client/records/account';
import { executionQueryKeys } from '../executions/executionQueries';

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

type Person = PhotoUser | null | undefined;

/** For another person or Portal, or nobody: nothing else of the former one may stay. */
export function pruneQueryCacheKeepingAvatar(cache: QueryClient, before: Person, after: Person): void {
  cache.removeQueries({ predicate: allButPhoto(before, after) });
  cache.getMutationCache().clear();
}

/**
 * For the same person with other rights. What is on the screen is read again: its entry taken away, the screen would hear
 * of no change any more, not even of the person's own.
 */
export function renewQueryCacheKeepingAvatar(cache: QueryClient, before: Person, after: Person): void {
  const isOld = allButPhoto(before, after);
  cache.removeQueries({ type: 'inactive', predicate: isOld });
  // an execution that is being filled is opened anew, and its copy would lack what was entered since
  cache.removeQueries({ queryKey: executionQueryKeys.structures });
  cache.invalidateQueries({ predicate: isOld });
}

function allButPhoto(before: Person, after: Person): (query: Query) => boolean {
  if (!after || !isSamePhotoUser(before, after)) return () => true;
  const kept = avatarQueryKey(after.id, after.foto_updated_at);
  return ({ queryKey }) =>
    queryKey.length !== kept.length || kept.some((part, index) => queryKey[index] !== part);
}
