/** Whether an execution may be started or finished now, as far as its form demands a position. */
import { classifyGeolocationCapture, geolocationRequiredAt } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import type { RequiredPosition } from '../capture';
import { buildFailedGeolocationCapture } from '../captureRecords';
import { type LocationDeps, thisDevice } from '../locationDeps';
import { findObstacle } from './obstacles';
import { missingPositionText, type Occasion } from './requirementTexts';

export type GeolocationRequirementReason = 'LOCATION_DISABLED' | 'PERMISSION_DENIED';

export type GeolocationRequirementResult =
  | { allowed: true }
  | {
      allowed: false;
      reason: GeolocationRequirementReason;
      capture: GeolocationCapture;
      /** What people read. */
      message: string;
    };

/** What the worker has to change before a blocked capture can succeed. */
export function geolocationRequirementReason(capture: GeolocationCapture): GeolocationRequirementReason {
  const isDenied = classifyGeolocationCapture(capture) === 'PERMISSION_DENIED';
  return isDenied ? 'PERMISSION_DENIED' : 'LOCATION_DISABLED';
}

export interface PermissionManner {
  /** Whether the user may be asked for a missing permission, now or by what follows from their decision. */
  requestPermission: boolean;
}

/** Never fails. */
export async function geolocationRequirementCheck(
  { mode, phase, isCorrection, requestPermission = true }: RequiredPosition & Partial<PermissionManner>,
  deps: LocationDeps = thisDevice(),
): Promise<GeolocationRequirementResult> {
  if (!geolocationRequiredAt(mode, phase, isCorrection)) return { allowed: true };
  let occasion: Occasion = 'firstLook';
  const obstacle = await findObstacle(deps, {
    asksPermission: requestPermission,
    onGranted: () => {
      occasion = 'later';
    },
  });
  if (!obstacle) return { allowed: true };

  const capture = buildFailedGeolocationCapture(obstacle, deps.now());
  return {
    allowed: false,
    reason: geolocationRequirementReason(capture),
    capture,
    message: missingPositionText(capture, phase, occasion),
  };
}
