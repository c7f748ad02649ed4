/**
 * Captures the position that a form requires, while the worker waits. Failures are returned as a result, not thrown.
 */
import { type GeolocationStage, geolocationRequiredAt } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import type { GeolocationMode } from '../../../form/records/formRecords';
import {
  buildFailedGeolocationCapture,
  buildPositionCapture,
  type GeolocationErrorCode,
  geolocationErrorCapture,
} from './captureRecords';
import { createLocationDeps, type LocationDeps } from './locationDeps';
import { findLocationAccessProblem } from './requirement/locationAccess';

export interface PositionRequirement {
  mode: GeolocationMode | null | undefined;
  phase: GeolocationStage;
  isCorrection?: boolean;
}

/** Returns null if the form requires no position. Rejects only if the browser's geolocation throws. */
export async function captureRequiredGeolocation(
  { mode, phase, isCorrection }: PositionRequirement,
  deps: LocationDeps = createLocationDeps(),
): Promise<GeolocationCapture | null> {
  return geolocationRequiredAt(mode, phase, isCorrection) ? captureGeolocationWithFallback(deps) : null;
}

/** Tries a precise position first, then a coarse one, as there may be no satellite signal. */
async function captureGeolocationWithFallback(deps: LocationDeps): Promise<GeolocationCapture> {
  const problem = await findLocationAccessProblem(deps, { promptsUser: true });
  if (problem) return buildFailedGeolocationCapture(problem, deps.now());

  const precise = await captureSinglePosition(deps, { enableHighAccuracy: true });
  if (precise.status_localizacao === 'CAPTURADA' || precise.status_localizacao === 'PERMISSAO_NEGADA') {
    return precise;
  }
  const reason = await recheckLocationAfterFailure(deps);
  if (reason) return reason;

  const coarse = await captureSinglePosition(deps, { enableHighAccuracy: false });
  if (coarse.status_localizacao === 'CAPTURADA') return coarse;
  const laterReason = await recheckLocationAfterFailure(deps);
  return laterReason ?? (coarse.status_localizacao === 'TIMEOUT' ? coarse : precise);
}

const TIMEOUT_MS = 6000;
/** Own timeout, as some devices never call back, not even with a timeout error. */
const HARD_TIMEOUT_MS = TIMEOUT_MS + 500;

function captureSinglePosition(
  deps: LocationDeps,
  { enableHighAccuracy }: { enableHighAccuracy: boolean },
): Promise<GeolocationCapture> {
  const failed = (code: GeolocationErrorCode) => buildFailedGeolocationCapture(code, deps.now());
  return new Promise((resolve) => {
    const cancelTimer = deps.startTimer(HARD_TIMEOUT_MS, () => resolve(failed('TIMEOUT')));
    function settle(capture: GeolocationCapture) {
      cancelTimer();
      resolve(capture);
    }
    deps.positions?.getCurrentPosition(
      (fix) => settle(buildPositionCapture(fix, deps.now()) ?? failed('POSITION_UNAVAILABLE')),
      (error) => settle(geolocationErrorCapture(error, deps.now())),
      { enableHighAccuracy, timeout: TIMEOUT_MS, maximumAge: 0 },
    );
  });
}

/** Checks whether the attempt failed because of a setting that the worker can change. */
async function recheckLocationAfterFailure(deps: LocationDeps): Promise<GeolocationCapture | null> {
  const problem = await findLocationAccessProblem(deps, { promptsUser: false });
  return problem && buildFailedGeolocationCapture(problem, deps.now());
}
