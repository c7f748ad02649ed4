import { useCallback, useSyncExternalStore } from 'react';

interface SharedUrl {
  url: string;
  views: number;
}

const sharedUrls = new WeakMap<Blob, SharedUrl>();

function getSharedObjectUrl(blob: Blob): SharedUrl {
  const sharedUrl = sharedUrls.get(blob) ?? { url: URL.createObjectURL(blob), views: 0 };
  sharedUrls.set(blob, sharedUrl);
  return sharedUrl;
}

/**
 * Returns an object URL for the blob, and revokes it when no component uses it any more. Available at the first render:
 * if a hundred photos each rendered twice, they would exceed React's limit of nested updates.
 */
export function useBlobObjectUrl(blob: Blob | undefined): string | undefined {
  const retainUrl = useCallback(() => {
    if (!blob) return () => {};
    const address = getSharedObjectUrl(blob);
    address.views += 1;
    return () => {
      address.views -= 1;
      if (address.views > 0) return;
      URL.revokeObjectURL(address.url);
      sharedUrls.delete(blob);
    };
  }, [blob]);
  return useSyncExternalStore(retainUrl, () => blob && getSharedObjectUrl(blob).url);
}
