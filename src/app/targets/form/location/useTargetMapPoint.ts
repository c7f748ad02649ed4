import { useQuery } from '@tanstack/react-query';
import { geocodeAddress } from './geocodeAddress';
import { readCachedCoordinates } from './geocodeCache';
import { hasGeocodableAddress, targetAddressText } from './targetAddress';
import { getRegisteredTargetPoint, type PlacedTarget } from './targetPoint';

/** Returns a target's position. The address is only looked up if there are no coordinates. */
export function useTargetMapPoint(target: PlacedTarget) {
  const official = getRegisteredTargetPoint(target);
  const address = targetAddressText(target);
  const search = useQuery({
    queryKey: ['target-geocode', address],
    queryFn: ({ signal }) => geocodeAddress(target, signal),
    initialData: () => readCachedCoordinates(address),
    enabled: official === null && hasGeocodableAddress(target),
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    // no automatic retry after errors, as the geocoding service has a rate limit
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  return { address, point: official ?? search.data ?? null, search };
}
