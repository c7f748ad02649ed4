import { isServerUnavailableError } from '../../../client/networkFailure';

export const AVATAR_STALE_TIME_MS = 5 * 60_000;
export const AVATAR_FETCH_TIMEOUT_MS = 3_000;

export class AuthenticatedAvatarTimeoutError extends Error {
  override name = 'AuthenticatedAvatarTimeoutError';

  constructor() {
    super('AUTHENTICATED_AVATAR_TIMEOUT');
  }
}

type PhotoFetcher = (photoUrl: string, signal: AbortSignal) => Promise<string>;

/** Aborts the request after a time limit: the avatar then shows the initials. */
export async function fetchAvatarWithTimeout(
  photoUrl: string,
  fetcher: PhotoFetcher,
  outerSignal?: AbortSignal,
  limitMs = AVATAR_FETCH_TIMEOUT_MS,
): Promise<string> {
  const inner = new AbortController();
  const abortInner = () => inner.abort(outerSignal?.reason);
  if (outerSignal?.aborted) abortInner();
  else outerSignal?.addEventListener('abort', abortInner);

  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      const failure = new AuthenticatedAvatarTimeoutError();
      // reject before aborting: otherwise the caller gets the aborted request's error, not the timeout
      reject(failure);
      inner.abort(failure);
    }, limitMs);
  });

  try {
    return await Promise.race([fetcher(photoUrl, inner.signal), timeout]);
  } finally {
    clearTimeout(timer);
    outerSignal?.removeEventListener('abort', abortInner);
  }
}

/**
 * Returns the earlier photo, or null, if the request timed out. This result is cached like a response: otherwise every
 * screen with this avatar would wait for the timeout again.
 */
export async function fallBackToEarlierPhotoOnTimeout(
  fetching: Promise<string>,
  earlier: string | null | undefined,
): Promise<string | null> {
  try {
    return await fetching;
  } catch (failure) {
    if (failure instanceof AuthenticatedAvatarTimeoutError) return earlier ?? null;
    throw failure;
  }
}

export function shouldRetryAvatarFetch(earlierFailures: number, failure: unknown): boolean {
  return earlierFailures === 0 && isServerUnavailableError(failure);
}

export type AvatarDisplayMode = 'PHOTO' | 'INITIALS' | 'NEUTRAL';

export function avatarDisplayMode(
  userId: string | undefined,
  photoUrl: string | null | undefined,
  photo: string | null | undefined,
  failed: boolean,
): AvatarDisplayMode {
  if (failed) return 'INITIALS';
  if (!userId) return 'NEUTRAL';
  if (!photoUrl || photo === null) return 'INITIALS';
  return photo ? 'PHOTO' : 'NEUTRAL';
}

export function initialsOf(name: string): string {
  return name
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => [...word][0] ?? '')
    .join('')
    .toLocaleUpperCase('pt-BR');
}
