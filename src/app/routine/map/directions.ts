import { readCoordinates } from '../../../form/positions/distances';

/** The way there by car, in the navigation that people's phones have; null for what is no place on earth. */
export function directionsAddress(latitude: number, longitude: number): string | null {
  if (!readCoordinates(latitude, longitude)) return null;
  const destination = encodeURIComponent(`${latitude},${longitude}`);
  return `https://www.google.com/maps/dir/?api=1&destination=${destination}&travelmode=driving&dir_action=navigate`;
}
