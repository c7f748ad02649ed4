/**
 * Captures the position that a form can require at the finish. If that fails, the reason is sent instead, unless the
 * worker can fix it.
 */
import { isBlockingGeolocationFailure } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import { captureRequiredGeolocation } from '../../core/location/capture';
import { buildFailedGeolocationCapture } from '../../core/location/captureRecords';
import {
  checkGeolocationRequirement,
  findCauseOfMissingPosition,
  type GeolocationRequirementReason,
} from '../../core/location/requirement/requirement';
import type { RunnerServices } from '../opened/runnerServices';
import { isCorrectionRequested } from '../state/runnerFacts';

type Services = Pick<RunnerServices, 'store' | 'deps' | 'strategy'>;

const getFinishPositionRequirement = ({ store }: Services) => {
  const state = store.getState();
  return {
    mode: state.execution.geolocalizacao_modo_efetivo,
    phase: 'FINISH',
    isCorrection: isCorrectionRequested(state),
  } as const;
};

function showMissingFinishPositionDialog(
  { store }: Services,
  reason: GeolocationRequirementReason,
  message?: string,
): false {
  store.dispatch({
    type: 'positionMissing',
    block: { phase: 'FINISH', reason, message, preservesData: true },
    resumes: 'FINISH',
  });
  return false;
}

/** Whether the device can determine its position. If not, a dialog tells the worker what to do. */
export async function canCaptureFinishPosition(services: Services): Promise<boolean> {
  const result = await checkGeolocationRequirement(
    getFinishPositionRequirement(services),
    services.deps.location,
  );
  return result.allowed || showMissingFinishPositionDialog(services, result.reason, result.message);
}

/** Returns null if the form requires no position, and false if the worker has to enable the location first. */
export async function captureFinishPosition(services: Services): Promise<GeolocationCapture | null | false> {
  const { store, deps, strategy } = services;
  const failureCode = strategy().needsServer ? 'UNEXPECTED_ERROR' : 'CAPTURA_INDISPONIVEL';
  const capture = await captureRequiredGeolocation(
    getFinishPositionRequirement(services),
    deps.location,
  ).catch(() => buildFailedGeolocationCapture(failureCode, deps.location.now()));
  if (capture && isBlockingGeolocationFailure(capture)) {
    return showMissingFinishPositionDialog(services, findCauseOfMissingPosition(capture));
  }
  if (capture) store.dispatch({ type: 'finishCaptured', capture });
  return capture;
}
