/** Position of a target on the map: official coordinates, or approximate ones from its address. */
import type { TargetSave } from '../../../../client/records/target';
import { type Coordinates, targetRegisteredCoordinates } from '../../../../form/positions/distances';
import { hasGeocodableAddress, type PostalAddress } from './targetAddress';

export interface TargetPoint extends Coordinates {
  /** COORDINATES are official. ADDRESS is approximate: displayed, but never saved. */
  source: 'COORDINATES' | 'ADDRESS';
  /** Credit for the provider of the map data. */
  attribution?: string;
}

/** A stored target, or the unsaved values of its form. */
export type PlacedTarget = PostalAddress & Pick<TargetSave, 'nome' | 'latitude' | 'longitude'>;

export function getRegisteredTargetPoint(target: PlacedTarget): TargetPoint | null {
  const position = targetRegisteredCoordinates(target);
  return position && { ...position, source: 'COORDINATES' };
}

export const canLocateTarget = (target: PlacedTarget) =>
  getRegisteredTargetPoint(target) !== null || hasGeocodableAddress(target);

export function targetPointSourceText({ source, latitude, longitude, attribution }: TargetPoint): string {
  if (source === 'COORDINATES') {
    return `Coordenada oficial cadastrada: ${latitude.toFixed(6)}, ${longitude.toFixed(6)}`;
  }
  const credit = attribution ?? '© OpenStreetMap contributors (Nominatim)';
  return `Localização aproximada por endereço (somente visualização) · ${credit}`;
}
