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
 * An address at which the page can show the blob, for as long as any view does. It is there when the blob is: a
 * second drawing for each of a hundred photos that arrive together would be more than React puts up with.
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
