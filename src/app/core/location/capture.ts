/** The position that a form demands, taken while the worker waits. What went wrong is part of the result. */
import { type GeolocationStage, geolocationRequiredAt } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import type { GeolocationMode } from '../../../form/records/formRecords';
import {
  buildFailedGeolocationCapture,
  type GeolocationErrorCode,
  geolocationErrorCapture,
  positionCapture,
} from './captureRecords';
import { type LocationDeps, thisDevice } from './locationDeps';
import { findObstacle } from './requirement/obstacles';

export interface RequiredPosition {
  mode: GeolocationMode | null | undefined;
  phase: GeolocationStage;
  isCorrection?: boolean;
}

/** Null when the form demands none. Rejects only when the browser's position service itself breaks. */
export async function captureRequiredGeolocation(
  { mode, phase, isCorrection }: RequiredPosition,
  deps: LocationDeps = thisDevice(),
): Promise<GeolocationCapture | null> {
  return geolocationRequiredAt(mode, phase, isCorrection) ? captureGeolocationWithFallback(deps) : null;
}

/** Where satellites are not in sight, a coarse position is better than none. */
async function captureGeolocationWithFallback(deps: LocationDeps): Promise<GeolocationCapture> {
  const obstacle = await findObstacle(deps, { asksPermission: true });
  if (obstacle) return buildFailedGeolocationCapture(obstacle, deps.now());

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
/** Some devices never respond, not even that they ran out of time. */
const GUARD_MS = TIMEOUT_MS + 500;

function captureSinglePosition(
  deps: LocationDeps,
  { enableHighAccuracy }: { enableHighAccuracy: boolean },
): Promise<GeolocationCapture> {
  const failed = (code: GeolocationErrorCode) => buildFailedGeolocationCapture(code, deps.now());
  return new Promise((resolve) => {
    const disarm = deps.after(GUARD_MS, () => resolve(failed('TIMEOUT')));
    function settle(capture: GeolocationCapture) {
      disarm();
      resolve(capture);
    }
    deps.positions?.getCurrentPosition(
      (fix) => settle(positionCapture(fix, deps.now()) ?? failed('POSITION_UNAVAILABLE')),
      (error) => settle(geolocationErrorCapture(error, deps.now())),
      { enableHighAccuracy, timeout: TIMEOUT_MS, maximumAge: 0 },
    );
  });
}

/** What the worker could change, when that is why an attempt failed. */
async function recheckLocationAfterFailure(deps: LocationDeps): Promise<GeolocationCapture | null> {
  const obstacle = await findObstacle(deps, { asksPermission: false });
  return obstacle && buildFailedGeolocationCapture(obstacle, deps.now());
}
