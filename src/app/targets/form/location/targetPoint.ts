/** Where a target is shown on a map: at its official position, or near it, by its address. */
import type { TargetSave } from '../../../../client/records/target';
import { type Coordinates, targetRegisteredCoordinates } from '../../../../form/positions/distances';
import { hasGeocodableAddress, type PostalAddress } from './targetAddress';

export interface TargetPoint extends Coordinates {
  /** Only COORDINATES is official; ADDRESS is good enough to look at, and never saved. */
  source: 'COORDINATES' | 'ADDRESS';
  /** Whose data it is. */
  attribution?: string;
}

/** A target as it is stored, or as a form would save it. */
export type PlacedTarget = PostalAddress & Pick<TargetSave, 'nome' | 'latitude' | 'longitude'>;

export function officialPoint(target: PlacedTarget): TargetPoint | null {
  const position = targetRegisteredCoordinates(target);
  return position && { ...position, source: 'COORDINATES' };
}

export const canBeLocated = (target: PlacedTarget) =>
  officialPoint(target) !== null || hasGeocodableAddress(target);

export function pointSourceText({ source, latitude, longitude, attribution }: TargetPoint): string {
  if (source === 'COORDINATES') {
    return `Coordenada oficial cadastrada: ${latitude.toFixed(6)}, ${longitude.toFixed(6)}`;
  }
  const credit = attribution ?? '© OpenStreetMap contributors (Nominatim)';
  return `Localização aproximada por endereço (somente visualização) · ${credit}`;
}
