/** Checks whether an execution can be started or finished now, if its form requires a position. */
import { classifyGeolocationCapture, geolocationRequiredAt } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import type { PositionRequirement } from '../capture';
import { buildFailedGeolocationCapture } from '../captureRecords';
import { createLocationDeps, type LocationDeps } from '../locationDeps';
import { findLocationAccessProblem } from './locationAccess';
import { type LocationCheckStage, missingPositionText } from './requirementTexts';

export type GeolocationRequirementReason = 'LOCATION_DISABLED' | 'PERMISSION_DENIED';

export type GeolocationRequirementResult =
  | { allowed: true }
  | {
      allowed: false;
      reason: GeolocationRequirementReason;
      capture: GeolocationCapture;
      message: string;
    };

/** Returns what the worker must change before the failed capture can succeed. */
export function findCauseOfMissingPosition(capture: GeolocationCapture): GeolocationRequirementReason {
  const isDenied = classifyGeolocationCapture(capture) === 'PERMISSION_DENIED';
  return isDenied ? 'PERMISSION_DENIED' : 'LOCATION_DISABLED';
}

export interface PermissionOptions {
  /** Whether the user may be prompted for a missing permission, by this check or by the capture after it. */
  requestPermission: boolean;
}

/** Never throws. */
export async function checkGeolocationRequirement(
  { mode, phase, isCorrection, requestPermission = true }: PositionRequirement & Partial<PermissionOptions>,
  deps: LocationDeps = createLocationDeps(),
): Promise<GeolocationRequirementResult> {
  if (!geolocationRequiredAt(mode, phase, isCorrection)) return { allowed: true };
  let checkStage: LocationCheckStage = 'firstLook';
  const problem = await findLocationAccessProblem(deps, {
    promptsUser: requestPermission,
    onGranted: () => {
      checkStage = 'later';
    },
  });
  if (!problem) return { allowed: true };

  const capture = buildFailedGeolocationCapture(problem, deps.now());
  return {
    allowed: false,
    reason: findCauseOfMissingPosition(capture),
    capture,
    message: missingPositionText(capture, phase, checkStage),
  };
}
