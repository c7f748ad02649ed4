/**
 * Positions come from the browser around the page, and so does their permission. The phone can only have less: its
 * location is off, the user said no, or there is no signal.
 */
import type { LocationOperations } from '../../../src/native/tovalinOffline';
import type { OpenActivity } from '../activities';
import type { PhoneKnobs } from '../knobs';
import type { LocationSettings, SettingsStore } from '../settings';
import type { Sparing } from '../sparing';

interface PhoneLocation {
  operations: Sparing<LocationOperations>;
  knobs: PhoneKnobs['location'];
}

export function createLocation(settings: SettingsStore, openActivity: OpenActivity): PhoneLocation {
  const read = () => settings.read().location;
  const change = (changes: Partial<LocationSettings>) =>
    settings.change({ location: { ...read(), ...changes } });
  const askBrowser = limitPositions(read);

  async function permission(): Promise<PermissionState> {
    return read().isAllowed ? (await navigator.permissions.query({ name: 'geolocation' })).state : 'denied';
  }

  async function askForPermission() {
    if (!read().isAllowed) return;
    // asking for a position is the browser's only way to ask for the permission
    await new Promise<void>((resolve) => {
      askBrowser(
        () => resolve(),
        () => resolve(),
      );
    });
  }

  return {
    operations: {
      getLocationRuntimeState: async () => ({
        permission: await permission(),
        locationEnabled: read().isOn,
      }),

      getLocationPermissionStatus: async () => ({ status: await permission() }),

      async requestLocationPermission() {
        if ((await permission()) !== 'granted') await openActivity(askForPermission);
        return { status: await permission() };
      },

      async openLocationSettings() {
        void openActivity(() => {});
        return { opened: true };
      },
    },
    knobs: {
      switchOn: (isOn) => change({ isOn }),
      allow: (isAllowed) => change({ isAllowed }),
      findSignal: (hasSignal) => change({ hasSignal }),
    },
  };
}

/** The page's own position service fails as the phone's would. Returns the way around that. */
function limitPositions(read: () => LocationSettings) {
  const { geolocation } = navigator;
  const getCurrentPosition = geolocation.getCurrentPosition.bind(geolocation);
  const watchPosition = geolocation.watchPosition.bind(geolocation);

  /** Whether the request has met its end here, with the browsers' codes for why. */
  function isRefused(fail?: PositionErrorCallback | null, options?: PositionOptions): boolean {
    const { isOn, isAllowed, hasSignal } = read();
    const refuse = (code: number, afterMs = 0) =>
      setTimeout(() => fail?.({ code } as GeolocationPositionError), afterMs);
    if (!isAllowed) refuse(1);
    else if (!isOn) refuse(2);
    else if (!hasSignal && options?.timeout !== undefined) refuse(3, options.timeout);
    return !isAllowed || !isOn || !hasSignal;
  }

  // the computer may repeat a position of long ago; a phone that is asked for a new one looks anew
  const asFoundNow =
    (succeed: PositionCallback): PositionCallback =>
    ({ coords }) =>
      succeed({ coords, timestamp: Date.now() } as GeolocationPosition);

  geolocation.getCurrentPosition = (succeed, fail, options) => {
    if (!isRefused(fail, options)) getCurrentPosition(asFoundNow(succeed), fail, options);
  };
  geolocation.watchPosition = (succeed, fail, options) =>
    isRefused(fail, options) ? 0 : watchPosition(asFoundNow(succeed), fail, options);
  return getCurrentPosition;
}
