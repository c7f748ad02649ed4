/**
 * Remembers the start position of an execution until the phone has stored it. It survives when the runner is closed,
 * and when Android ends the app while the camera is open.
 */
import { serverScopedKey } from '../../../../boot/selectedServer';
import { hasCapturedCoordinates } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';

/** Coordinates are kept in memory only: unencrypted storage must not reveal where users were. */
const noted = new Map<string, GeolocationCapture>();

const keyOf = (executionId: string) => serverScopedKey(`tovalin-noted-start:${executionId}`);

export function noteStart(executionId: string, capture: GeolocationCapture): void {
  noted.set(executionId, capture);
  if (hasCapturedCoordinates(capture)) return;
  withStorage((storage) => storage.setItem(keyOf(executionId), JSON.stringify(capture)));
}

export function forgetNotedStart(executionId: string): void {
  noted.delete(executionId);
  withStorage((storage) => storage.removeItem(keyOf(executionId)));
}

export function notedStart(executionId: string): GeolocationCapture | null {
  return (
    noted.get(executionId) ??
    withStorage((storage) => JSON.parse(storage.getItem(keyOf(executionId)) ?? 'null'))
  );
}

/** Returns null if `localStorage` is full or blocked: only the time of a capture attempt is lost. */
function withStorage<Result>(use: (storage: Storage) => Result): Result | null {
  try {
    return use(localStorage);
  } catch {
    return null;
  }
}
