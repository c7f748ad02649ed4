import { useCallback, useSyncExternalStore } from 'react';

interface Address {
  url: string;
  views: number;
}

const addresses = new WeakMap<Blob, Address>();

function addressOf(blob: Blob): Address {
  const address = addresses.get(blob) ?? { url: URL.createObjectURL(blob), views: 0 };
  addresses.set(blob, address);
  return address;
}

/**
 * Returns an object URL for the blob, and revokes it when no component uses it any more. Available at the first render:
 * a second one for each of a hundred photos would exceed React's limit of nested updates.
 */
export function useBlobObjectUrl(blob: Blob | undefined): string | undefined {
  const hold = useCallback(() => {
    if (!blob) return () => {};
    const address = addressOf(blob);
    address.views += 1;
    return () => {
      address.views -= 1;
      if (address.views > 0) return;
      URL.revokeObjectURL(address.url);
      addresses.delete(blob);
    };
  }, [blob]);
  return useSyncExternalStore(hold, () => blob && addressOf(blob).url);
}
