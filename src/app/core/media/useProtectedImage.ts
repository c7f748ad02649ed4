import { type UseQueryOptions, useQuery } from '@tanstack/react-query';
import { limitConcurrency } from '../../../client/limitConcurrency';
import { fetchImageBlob } from '../../../client/protectedImage';
import { useBlobObjectUrl } from './useBlobObjectUrl';

/**
 * Query key of an image on the server. Code that already has the image can cache it under this key to save the
 * download.
 */
export function protectedImageQueryKey(path: string) {
  return ['owned-media-blob', path];
}

/** Limits parallel downloads. A cancelled one stays in the queue until its turn, and then ends at once. */
const limitDownloads = limitConcurrency(4);

interface ProtectedImageOptions {
  enabled?: boolean;
  retry?: UseQueryOptions<Blob>['retry'];
}

/**
 * Downloads an image with the session's token, which an `img` element couldn't send. Components with the same path
 * share one download. The image is removed from memory when the last of them unmounts.
 */
export function useProtectedImage(path: string, { enabled = true, ...options }: ProtectedImageOptions = {}) {
  const query = useQuery({
    queryKey: enabled ? protectedImageQueryKey(path) : ['owned-media-disabled', path],
    queryFn: ({ signal }) => limitDownloads(() => fetchImageBlob(path, signal)),
    enabled,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    refetchOnWindowFocus: false,
    ...options,
  });
  const imageUrl = useBlobObjectUrl(enabled ? query.data : undefined);
  return { imageUrl, isLoading: query.isLoading, isError: enabled && query.isError };
}
