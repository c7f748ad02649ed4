/**
 * Simulates the phone's location. Positions and permission come from the browser. `window.phone` can only restrict
 * them: location switched off, permission denied or no signal.
 */
import type { LocationOperations } from '../../../src/native/tovalinOffline';
import type { OpenActivity } from '../activities';
import type { PhoneKnobs } from '../knobs';
import type { MinimalResults } from '../minimalResults';
import type { LocationSettings, SettingsStore } from '../settings';

interface PhoneLocation {
  operations: MinimalResults<LocationOperations>;
  knobs: PhoneKnobs['location'];
}

export function createPhoneLocation(settings: SettingsStore, openActivity: OpenActivity): PhoneLocation {
  const read = () => settings.read().location;
  const change = (changes: Partial<LocationSettings>) =>
    settings.change({ location: { ...read(), ...changes } });
  const askBrowser = overrideGeolocation(read);

  async function permission(): Promise<PermissionState> {
    return read().isAllowed ? (await navigator.permissions.query({ name: 'geolocation' })).state : 'denied';
  }

  async function askForPermission() {
    if (!read().isAllowed) return;
    // browsers ask for the permission only when a position is requested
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

/** Makes `navigator.geolocation` fail as on the phone. Returns the original function, which isn't restricted. */
function overrideGeolocation(read: () => LocationSettings) {
  const { geolocation } = navigator;
  const getCurrentPosition = geolocation.getCurrentPosition.bind(geolocation);
  const watchPosition = geolocation.watchPosition.bind(geolocation);

  /** Whether the request fails on this phone. If so, calls `fail` with the browsers' error code. */
  function isRefused(fail?: PositionErrorCallback | null, options?: PositionOptions): boolean {
    const { isOn, isAllowed, hasSignal } = read();
    const refuse = (code: number, afterMs = 0) =>
      setTimeout(() => fail?.({ code } as GeolocationPositionError), afterMs);
    if (!isAllowed) refuse(1);
    else if (!isOn) refuse(2);
    else if (!hasSignal && options?.timeout !== undefined) refuse(3, options.timeout);
    return !isAllowed || !isOn || !hasSignal;
  }

  // a computer may return an old position, but a phone determines a new one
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
