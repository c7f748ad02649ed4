import { type UseQueryOptions, useQuery } from '@tanstack/react-query';
import { fetchPicture } from '../../../client/protectedImage';
import { useBlobObjectUrl } from './useBlobObjectUrl';

/** Whoever has an image at hand that the server keeps may put it here, and no view downloads it. */
export function ownedImageKey(path: string) {
  return ['owned-media-blob', path];
}

/**
 * A browser opens six connections to a server. Some stay free of pictures, for what people do while they load: on a thin
 * line a decision would stand behind them for minutes.
 */
const MOST_AT_ONCE = 4;
let loading = 0;
const waiting: (() => void)[] = [];

/** One that is called off meanwhile ends as soon as its turn has come. */
async function fetchInTurn(path: string, signal: AbortSignal): Promise<Blob> {
  while (loading >= MOST_AT_ONCE) await new Promise<void>((takeTurn) => waiting.push(takeTurn));
  loading += 1;
  try {
    return await fetchPicture(path, signal);
  } finally {
    loading -= 1;
    waiting.shift()?.();
  }
}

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
    queryFn: ({ signal }) => fetchInTurn(path, signal),
    enabled,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    refetchOnWindowFocus: false,
    ...options,
  });
  const imageUrl = useBlobObjectUrl(enabled ? query.data : undefined);
  return { imageUrl, isLoading: query.isLoading, isError: enabled && query.isError };
}
