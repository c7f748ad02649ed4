import type { LocationOperations, NativePermission } from '../../src/native/tovalinOffline';

/** Positions come from the browser itself, so its permission is the phone's. */
export function createLocation(visitSettings: () => void): LocationOperations {
  async function permission(): Promise<NativePermission> {
    return (await navigator.permissions.query({ name: 'geolocation' })).state;
  }

  return {
    getLocationRuntimeState: async () => ({
      permission: await permission(),
      locationEnabled: true,
      gpsProviderEnabled: true,
      verified: true,
    }),

    getLocationPermissionStatus: async () => ({ status: await permission() }),

    async requestLocationPermission() {
      // asking for a position is the browser's only way to ask for the permission
      await new Promise<void>((resolve) => {
        navigator.geolocation.getCurrentPosition(
          () => resolve(),
          () => resolve(),
        );
      });
      return { status: await permission() };
    },

    async openLocationSettings() {
      visitSettings();
      return { opened: true };
    },
  };
}
