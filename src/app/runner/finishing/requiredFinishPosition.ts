/** A form can require the position at the finish. What went wrong with it is sent too, unless the worker can mend it. */
import { isBlockingGeolocationFailure } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import { captureRequiredGeolocation } from '../../core/location/capture';
import { buildFailedGeolocationCapture } from '../../core/location/captureRecords';
import {
  type GeolocationRequirementReason,
  geolocationRequirementCheck,
  geolocationRequirementReason,
} from '../../core/location/requirement/requirement';
import type { RunnerHands } from '../opened/runnerHands';
import { isCorrection } from '../state/runnerFacts';

type Hands = Pick<RunnerHands, 'store' | 'world' | 'road'>;

const required = ({ store }: Hands) => {
  const state = store.read();
  return {
    mode: state.execution.geolocalizacao_modo_efetivo,
    phase: 'FINISH',
    isCorrection: isCorrection(state),
  } as const;
};

function refuse({ store }: Hands, reason: GeolocationRequirementReason, message?: string): false {
  store.tell({
    type: 'positionMissing',
    block: { phase: 'FINISH', reason, message, preservesData: true },
    resumes: 'FINISH',
  });
  return false;
}

/** False when the device can't give a position; a dialog then says what to do. */
export async function canCaptureFinish(hands: Hands): Promise<boolean> {
  const result = await geolocationRequirementCheck(required(hands), hands.world.location);
  return result.allowed || refuse(hands, result.reason, result.message);
}

/** Null when the form asks for none, false when the worker has to change something first. */
export async function captureFinish(hands: Hands): Promise<GeolocationCapture | null | false> {
  const { store, world, road } = hands;
  const failureCode = road().needsServer ? 'UNEXPECTED_ERROR' : 'CAPTURA_INDISPONIVEL';
  const capture = await captureRequiredGeolocation(required(hands), world.location).catch(() =>
    buildFailedGeolocationCapture(failureCode, world.location.now()),
  );
  if (capture && isBlockingGeolocationFailure(capture)) {
    return refuse(hands, geolocationRequirementReason(capture));
  }
  if (capture) store.tell({ type: 'finishCaptured', capture });
  return capture;
}
