import { type Coordinates, readCoordinates } from '../../../form/positions/distances';
import type { OfflineTarget } from '../../../offline/targets/offlineTarget';

export const targetCoordinates = ({ latitude, longitude }: OfflineTarget): Coordinates | null =>
  readCoordinates(latitude, longitude);

export const cityAndState = ({ cidade, estado }: OfflineTarget) =>
  [cidade, estado].filter(Boolean).join(' · ');
