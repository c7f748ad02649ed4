/** Decides whether a question's illustration can be shown, and which message replaces a missing one. */
import { isHttpClientError } from '../../../client/errors';
import { isRecord } from '../../../text/data/records';

export const ILLUSTRATION_UNAVAILABLE_TEXT = 'Imagem ilustrativa indisponível';
export const ILLUSTRATION_NOT_ON_DEVICE_TEXT =
  'Imagem indisponível neste aparelho. Conecte-se para concluir a preparação.';

export type IllustrationDisplay =
  { kind: 'hidden' } | { kind: 'image'; url: string } | { kind: 'unavailable'; message: string };

export interface IllustrationSources {
  hasReference: boolean;
  isOffline: boolean;
  localUrl?: string;
  /** The server had no illustration when the phone downloaded its work package. */
  localMissing: boolean;
  remoteUrl?: string;
  remoteError: boolean;
  /** The browser couldn't decode the image. */
  imageLoadFailed: boolean;
}

export function decideIllustrationDisplay(sources: IllustrationSources): IllustrationDisplay {
  const { isOffline, localMissing, remoteError, imageLoadFailed } = sources;
  const url = sources.localUrl ?? sources.remoteUrl;
  if (!sources.hasReference) return { kind: 'hidden' };
  if (url && !imageLoadFailed) return { kind: 'image', url };
  if (isOffline && !localMissing) return { kind: 'unavailable', message: ILLUSTRATION_NOT_ON_DEVICE_TEXT };
  if (isOffline || remoteError || imageLoadFailed) {
    return { kind: 'unavailable', message: ILLUSTRATION_UNAVAILABLE_TEXT };
  }
  return { kind: 'hidden' };
}

/** HTTP statuses after which a retry would fail again. */
const NON_RETRYABLE_STATUSES = [400, 401, 403, 404, 410, 422];
const MAX_RETRIES = 2;

export function shouldRetryIllustrationLoad(retries: number, failure: unknown): boolean {
  const refusal = isHttpClientError(failure) ? failure.response : failure;
  const status = isRecord(refusal) ? Number(refusal.status) : 0;
  return !NON_RETRYABLE_STATUSES.includes(status) && retries < MAX_RETRIES;
}
