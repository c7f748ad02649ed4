/**
 * Remembers the start position of an execution until the phone has stored it, even after the runner was closed. If
 * Android ends the app, as it may while the camera is open, only the time or the failure of the attempt survives.
 */
import { serverScopedKey } from '../../../../boot/selectedServer';
import { hasCapturedCoordinates } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';

/** Coordinates are kept in memory only: unencrypted storage must not reveal where users were. */
const pendingStarts = new Map<string, GeolocationCapture>();

const startPositionKey = (executionId: string) => serverScopedKey(`tovalin-noted-start:${executionId}`);

export function savePendingStartPosition(executionId: string, capture: GeolocationCapture): void {
  pendingStarts.set(executionId, capture);
  if (hasCapturedCoordinates(capture)) return;
  withLocalStorage((storage) => storage.setItem(startPositionKey(executionId), JSON.stringify(capture)));
}

export function removePendingStartPosition(executionId: string): void {
  pendingStarts.delete(executionId);
  withLocalStorage((storage) => storage.removeItem(startPositionKey(executionId)));
}

export function readPendingStartPosition(executionId: string): GeolocationCapture | null {
  return (
    pendingStarts.get(executionId) ??
    withLocalStorage((storage) => JSON.parse(storage.getItem(startPositionKey(executionId)) ?? 'null'))
  );
}

/** Returns null if `localStorage` is full or blocked: only the time of a capture attempt is lost. */
function withLocalStorage<Result>(use: (storage: Storage) => Result): Result | null {
  try {
    return use(localStorage);
  } catch {
    return null;
  }
}
