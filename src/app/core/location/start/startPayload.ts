/*
 * Gets the position that an execution needs at its start, and turns it into fields of the request.
 * The mode decides whether one is needed; if so, the settings are checked first, and only then is
 * a position captured. A failure that the worker must fix stops the start with an error, while
 * another failure, such as a timeout, is sent in place of the position.
 */
import {
  type GeolocationStage,
  geolocationRequiredAt,
  isBlockingGeolocationFailure,
} from '../../../../form/positions/geolocation';
import type { ExecutionRecord, GeolocationCapture } from '../../../../form/records/executionRecords';
import { captureRequiredGeolocation, type PositionRequirement } from '../capture';
import { buildFailedGeolocationCapture, copyGeolocationFields } from '../captureRecords';
import { createLocationDeps, type LocationDeps } from '../locationDeps';
import {
  checkGeolocationRequirement,
  findCauseOfMissingPosition,
  type GeolocationRequirementReason,
} from '../requirement/requirement';
import { missingPositionText } from '../requirement/requirementTexts';

/** Thrown if the worker must change a setting before the execution can continue. The message says which. */
export class GeolocationRequirementError extends Error {
  readonly phase: GeolocationStage;
  readonly reason: GeolocationRequirementReason;
  readonly capture: GeolocationCapture;

  /**
   * The default message is built from the capture; a refused check passes its own text instead.
   */
  constructor(
    phase: GeolocationStage,
    reason: GeolocationRequirementReason,
    capture: GeolocationCapture,
    message = missingPositionText(capture, phase, 'later'),
  ) {
    super(message);
    this.name = 'GeolocationRequirementError';
    this.phase = phase;
    this.reason = reason;
    this.capture = capture;
  }
}

/** Matches an execution as well as its row in a list. */
export type StartableExecution = Pick<ExecutionRecord, 'geolocalizacao_modo_efetivo'>;

/** Builds the body of the request that starts an execution. Throws only a `GeolocationRequirementError`. */
export async function buildStartGeolocationPayload(
  { geolocalizacao_modo_efetivo: mode }: StartableExecution,
  onProgress: (text: string) => void = () => {},
  deps: LocationDeps = createLocationDeps(),
): Promise<Partial<GeolocationCapture>> {
  const isRequired = geolocationRequiredAt(mode, 'START');
  const capture = isRequired ? await captureStartPosition({ mode, phase: 'START' }, onProgress, deps) : null;
  onProgress('Preparando...');
  // If no position is required, the capture is null and the result is an empty object.
  return copyGeolocationFields({}, capture);
}

async function captureStartPosition(
  start: PositionRequirement,
  onProgress: (text: string) => void,
  deps: LocationDeps,
): Promise<GeolocationCapture | null> {
  const check = await checkGeolocationRequirement(start, deps);
  if (!check.allowed) {
    throw new GeolocationRequirementError('START', check.reason, check.capture, check.message);
  }
  onProgress('Obtendo localização...');
  // A rejected capture becomes a failed one with the current time, so it is judged below like
  // other failures instead of escaping as an unknown error.
  const capture = await captureRequiredGeolocation(start, deps).catch(() =>
    buildFailedGeolocationCapture('UNEXPECTED_ERROR', deps.now()),
  );
  // Needed despite the check above: the worker can still deny the permission while the position is
  // awaited.
  if (capture && isBlockingGeolocationFailure(capture)) {
    throw new GeolocationRequirementError('START', findCauseOfMissingPosition(capture), capture);
  }
  return capture;
}
