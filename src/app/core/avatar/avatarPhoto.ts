import { isServerUnavailable } from '../../../client/networkFailure';

export const AVATAR_STALE_TIME_MS = 5 * 60_000;
export const AVATAR_FETCH_TIMEOUT_MS = 3_000;

export class AuthenticatedAvatarTimeoutError extends Error {
  override name = 'AuthenticatedAvatarTimeoutError';

  constructor() {
    super('AUTHENTICATED_AVATAR_TIMEOUT');
  }
}

type PhotoFetcher = (photoUrl: string, signal: AbortSignal) => Promise<string>;

/** A face is not worth waiting for: after the limit the request is given up and the initials stand in. */
export async function fetchAvatarWithTimeout(
  photoUrl: string,
  fetcher: PhotoFetcher,
  outerSignal?: AbortSignal,
  limitMs = AVATAR_FETCH_TIMEOUT_MS,
): Promise<string> {
  const inner = new AbortController();
  const follow = () => inner.abort(outerSignal?.reason);
  if (outerSignal?.aborted) follow();
  else outerSignal?.addEventListener('abort', follow);

  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      const failure = new AuthenticatedAvatarTimeoutError();
      // rejected first: the aborted request fails too, and its failure would hide the reason
      reject(failure);
      inner.abort(failure);
    }, limitMs);
  });

  try {
    return await Promise.race([fetcher(photoUrl, inner.signal), timeout]);
  } finally {
    clearTimeout(timer);
    outerSignal?.removeEventListener('abort', follow);
  }
}

/**
 * What stays for the next minutes. A wait in vain counts as a response too, or every screen with the face on it
 * would wait anew: the photo of before stays, or null says that there is none to be had.
 */
export async function photoOrEarlier(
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
  return earlierFailures === 0 && isServerUnavailable(failure);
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
