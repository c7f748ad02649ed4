/**
 * What there is to record of a start position that the phone hasn't stored yet. It is noted apart from the screen, which
 * can be left, and from the app, which the phone likes to end while the camera is open.
 */
import { serverScopedKey } from '../../../../boot/selectedServer';
import { hasCapturedCoordinates } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';

/** Coordinates stand here alone: this device's plain storage must not tell where people were. */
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

/** Full or refused, it loses only the time of an attempt. */
function withStorage<Result>(use: (storage: Storage) => Result): Result | null {
  try {
    return use(localStorage);
  } catch {
    return null;
  }
}
