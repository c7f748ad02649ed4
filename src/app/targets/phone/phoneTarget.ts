/*
 * Derives a target's position, which is null without usable coordinates, and its place text, which
 * leaves out an empty city or state.
 */
import { type Coordinates, parseCoordinates } from '../../../form/positions/distances';
import type { OfflineTarget } from '../../../offline/targets/offlineTarget';

export const targetCoordinates = ({ latitude, longitude }: OfflineTarget): Coordinates | null =>
  parseCoordinates(latitude, longitude);

export const cityAndState = ({ cidade, estado }: OfflineTarget) =>
  [cidade, estado].filter(Boolean).join(' · ');
