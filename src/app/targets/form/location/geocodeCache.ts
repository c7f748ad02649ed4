/**
 * Caches the coordinates of addresses in `localStorage`, as each request to the geocoding service has a cost. Without
 * storage, addresses are looked up again.
 */
import { parseCoordinates } from '../../../../form/positions/distances';
import { isRecord } from '../../../../text/data/records';
import type { TargetPoint } from './targetPoint';

const STORAGE_KEY = 'tovalin:target-geocode-cache:v1';
const LIMIT = 300;

const addressCacheKey = (address: string) => address.trim().toLocaleLowerCase('pt-BR').replace(/\s+/g, ' ');

function readGeocodeCache(): Record<string, unknown> {
  try {
    const cache: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
    return isRecord(cache) ? cache : {};
  } catch {
    return {};
  }
}

export function readCachedCoordinates(address: string): TargetPoint | undefined {
  const entry = readGeocodeCache()[addressCacheKey(address)];
  const position = isRecord(entry) && parseCoordinates(entry.lat, entry.lon);
  if (!position) return undefined;
  const credit = typeof entry.attribution === 'string' ? entry.attribution.trim() : '';
  return { ...position, source: 'ADDRESS', ...(credit && { attribution: credit }) };
}

export function cacheCoordinates(address: string, point: TargetPoint, now = Date.now()): void {
  const key = addressCacheKey(address);
  if (!key) return;
  const { latitude: lat, longitude: lon, attribution } = point;
  const entries = Object.entries({ ...readGeocodeCache(), [key]: { lat, lon, attribution, ts: now } });
  const newestFirst = entries.toSorted(([, a], [, b]) => getCacheEntryTime(b) - getCacheEntryTime(a));
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(Object.fromEntries(newestFirst.slice(0, LIMIT))));
  } catch {
    // storage full or blocked: the address is looked up again next time
  }
}

const getCacheEntryTime = (entry: unknown) => (isRecord(entry) && Number(entry.ts)) || 0;
