import { type UseQueryOptions, useQuery } from '@tanstack/react-query';
import { limitConcurrency } from '../../../client/limitConcurrency';
import { fetchImageBlob } from '../../../client/protectedImage';
import { useBlobObjectUrl } from './useBlobObjectUrl';

/** Whoever has an image at hand that the server keeps may put it here, and no view downloads it. */
export function ownedImageKey(path: string) {
  return ['owned-media-blob', path];
}

/** One that is called off meanwhile ends as soon as its turn has come. */
const inTurn = limitConcurrency(4);

interface OwnedImageOptions {
  enabled?: boolean;
  retry?: UseQueryOptions<Blob>['retry'];
}

/**
 * An image that only the signed-in may see: a plain image element couldn't send the session's token. All views of
 * one path share one download; nothing stays in memory once the last of them has gone.
 */
export function useOwnedImage(path: string, { enabled = true, ...options }: OwnedImageOptions = {}) {
  const query = useQuery({
    queryKey: enabled ? ownedImageKey(path) : ['owned-media-disabled', path],
    queryFn: ({ signal }) => inTurn(() => fetchImageBlob(path, signal)),
    enabled,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    refetchOnWindowFocus: false,
    ...options,
  });
  const imageUrl = useBlobObjectUrl(enabled ? query.data : undefined);
  return { imageUrl, isLoading: query.isLoading, isError: enabled && query.isError };
}
