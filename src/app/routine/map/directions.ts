import { parseCoordinates } from '../../../form/positions/distances';

/** Returns the URL that starts car navigation to the place, or null for invalid coordinates. */
export function directionsUrl(latitude: number, longitude: number): string | null {
  if (!parseCoordinates(latitude, longitude)) return null;
  const destination = encodeURIComponent(`${latitude},${longitude}`);
  return `https://www.google.com/maps/dir/?api=1&destination=${destination}&travelmode=driving&dir_action=navigate`;
}
