/**
 * Reads from the phone whether its location is switched on, and whether the app may use it. A browser has no such
 * switch, and prompts for permission when a position is first requested.
 */
import { isInAndroidApp } from '../../../boot/selectedServer';
import { trackSystemPrompt } from '../../../native/systemPrompts';
import { type LocationOperations, TovalinOffline } from '../../../native/tovalinOffline';

export interface LocationRuntimeState {
  /** Null if the phone can't tell. */
  isSwitchedOn: boolean | null;
  isPermitted: boolean;
}

const getNativeLocationPlugin = (): LocationOperations | null => (isInAndroidApp() ? TovalinOffline : null);

export async function readLocationRuntimeState(
  shell = getNativeLocationPlugin(),
): Promise<LocationRuntimeState> {
  if (!shell) return { isSwitchedOn: true, isPermitted: true };
  try {
    const { verified, locationEnabled, permission } = await shell.getLocationRuntimeState();
    return { isSwitchedOn: verified ? locationEnabled : null, isPermitted: permission === 'granted' };
  } catch (failure) {
    console.warn('O estado da localização não pôde ser consultado.', failure);
    return { isSwitchedOn: null, isPermitted: false };
  }
}

/** Prompts the user only if the permission is missing. */
export async function ensureLocationPermission(shell = getNativeLocationPlugin()): Promise<boolean> {
  if (!shell) return true;
  try {
    const { status } = await shell.getLocationPermissionStatus();
    return (
      status === 'granted' ||
      (await trackSystemPrompt(shell.requestLocationPermission())).status === 'granted'
    );
  } catch (failure) {
    console.warn('A permissão de localização não pôde ser consultada.', failure);
    return false;
  }
}

/** Opens the phone's location settings, or those of the app. Returns false if nothing was opened. */
export async function openDeviceLocationSettings(
  target: 'location' | 'app' = 'location',
  shell = getNativeLocationPlugin(),
): Promise<boolean> {
  if (!shell) return false;
  try {
    return (await shell.openLocationSettings({ target })).opened;
  } catch (failure) {
    console.warn('As configurações de localização não puderam ser abertas.', failure);
    return false;
  }
}
