import { useQuery } from '@tanstack/react-query';
import { findAddress } from './findAddress';
import { readCachedPoint } from './geocodeCache';
import { hasGeocodableAddress, targetAddressText } from './targetAddress';
import { officialPoint, type PlacedTarget } from './targetPoint';

/** The official position costs nothing; without one, the address is looked up, once. */
export function useTargetPoint(target: PlacedTarget) {
  const official = officialPoint(target);
  const address = targetAddressText(target);
  const search = useQuery({
    queryKey: ['target-geocode', address],
    queryFn: ({ signal }) => findAddress(target, signal),
    initialData: () => readCachedPoint(address),
    enabled: official === null && hasGeocodableAddress(target),
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    // also after a failure: the service limits how often it is asked
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  return { address, point: official ?? search.data ?? null, search };
}
