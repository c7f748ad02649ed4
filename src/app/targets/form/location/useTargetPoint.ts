import { useQuery } from '@tanstack/react-query';
import { geocodeAddress } from './geocodeAddress';
import { readCachedPoint } from './geocodeCache';
import { hasGeocodableAddress, targetAddressText } from './targetAddress';
import { officialPoint, type PlacedTarget } from './targetPoint';

/** Returns a target's position. The address is only looked up if there are no coordinates. */
export function useTargetPoint(target: PlacedTarget) {
  const official = officialPoint(target);
  const address = targetAddressText(target);
  const search = useQuery({
    queryKey: ['target-geocode', address],
    queryFn: ({ signal }) => geocodeAddress(target, signal),
    initialData: () => readCachedPoint(address),
    enabled: official === null && hasGeocodableAddress(target),
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    // no automatic retry after errors, as the geocoding service has a rate limit
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  return { address, point: official ?? search.data ?? null, search };
}
