/*
 * Passes fake Android operations to the location functions, which would otherwise do without a
 * shell in a browser. A failing shell must lead to cautious answers instead of exceptions.
 */
import { expect, test, vi } from 'vitest';
import type { LocationOperations } from '../../../native/tovalinOffline';
import {
  ensureLocationPermission,
  openDeviceLocationSettings,
  readLocationRuntimeState,
} from './locationState';

/**
 * A function, so that the rejected promise exists only once the code under test awaits it.
 */
const broken = () => Promise.reject(new Error('not implemented'));
const SHELL: LocationOperations = {
  getLocationRuntimeState: broken,
  getLocationPermissionStatus: broken,
  requestLocationPermission: broken,
  openLocationSettings: broken,
};

test('reports no location permission if the calls to the Android shell fail', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(await readLocationRuntimeState(SHELL)).toEqual({ isSwitchedOn: null, isPermitted: false });
  expect(await ensureLocationPermission(SHELL)).toBe(false);
  expect(await openDeviceLocationSettings('app', SHELL)).toBe(false);
});

test('treats the location setting as unknown if the phone can’t verify that it is on', async () => {
  const getLocationRuntimeState = async () =>
    ({ permission: 'granted', locationEnabled: true, gpsProviderEnabled: true, verified: false }) as const;
  // The phone says the location is on, but `verified` is false, so the answer becomes null while
  // the permission still counts.
  const state = await readLocationRuntimeState({ ...SHELL, getLocationRuntimeState });
  expect(state).toEqual({ isSwitchedOn: null, isPermitted: true });
});
