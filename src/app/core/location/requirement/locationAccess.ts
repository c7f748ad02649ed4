import type { GeolocationErrorCode } from '../captureRecords';
import type { LocationDeps } from '../locationDeps';

interface LocationAccessOptions {
  /** Whether to ask the user for a missing permission. */
  promptsUser: boolean;
  /** Called when the user has just granted the permission. */
  onGranted?: () => void;
}

/** Finds what prevents a position capture, such as a missing permission, without requesting a position. */
export async function findLocationAccessProblem(
  deps: LocationDeps,
  { promptsUser, onGranted }: LocationAccessOptions,
): Promise<GeolocationErrorCode | null> {
  if (!deps.isSecure) return 'INSECURE_CONTEXT';
  if (!deps.positions) return 'GEOLOCATION_NOT_SUPPORTED';
  const { isSwitchedOn, isPermitted } = await deps.readLocationState();
  if (isSwitchedOn === null) return 'LOCATION_STATE_UNVERIFIABLE';
  if (!isSwitchedOn) return 'LOCATION_DISABLED';
  if (!isPermitted) {
    if (!promptsUser || !(await deps.ensurePermission())) return 'PERMISSION_DENIED';
    onGranted?.();
    // check everything again: the user may have changed other settings before answering the prompt
    return findLocationAccessProblem(deps, { promptsUser: false });
  }
  const permission = await deps.readPagePermission();
  // the browser prompts by itself when the position is requested
  if (permission === 'prompt' && !promptsUser) return 'PERMISSION_NOT_GRANTED';
  return permission === 'denied' ? 'PERMISSION_DENIED' : null;
}
