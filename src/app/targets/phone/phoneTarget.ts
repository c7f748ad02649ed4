import { type Coordinates, readCoordinates } from '../../../form/positions/distances';
import type { OfflineTarget } from '../../../offline/targets/offlineTarget';

export const targetCoordinates = ({ latitude, longitude }: OfflineTarget): Coordinates | null =>
  readCoordinates(latitude, longitude);

export const targetSubtitle = ({ cidade, estado, codigo_externo }: OfflineTarget) =>
  [cidade, estado, codigo_externo].filter(Boolean).join(' · ');
