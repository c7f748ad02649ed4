/** The positions captured at the start and finish of an execution, and why one may be missing. */
import { type Coordinates, parseCoordinates } from '../../../form/positions/distances';
import { geolocationFailureReason } from '../../core/timeline/execution/geolocationFailure';

export interface MapCapturePoint extends Coordinates {
  /** In metres. */
  accuracy: number | null;
  timestamp: string | null;
}

export interface MapCaptureStatus {
  /** Whether the form requires the position. */
  required: boolean;
  status: string | null;
  errorCode: string | null;
}

/** Phones sometimes report impossible coordinates. */
export function isValidCapturePoint(point: MapCapturePoint | null): point is MapCapturePoint {
  return point !== null && parseCoordinates(point.latitude, point.longitude) !== null;
}

/** Returns an empty text if the position was captured, or was neither required nor attempted. */
export function missingCaptureNotice(
  label: string,
  hasPoint: boolean,
  capture: MapCaptureStatus | null,
): string {
  if (hasPoint || !capture) return '';
  const status = capture.status?.trim().toUpperCase();
  const hasFailed = Boolean(status) && status !== 'CAPTURADA';
  if (!capture.required && !hasFailed) return '';
  const reason = geolocationFailureReason(status, capture.errorCode);
  return `${label}: não capturada${reason && ` (${reason})`}`;
}
