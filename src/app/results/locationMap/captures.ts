/** Where an execution was started and finished, and why that may be unknown. */
import { type Coordinates, readCoordinates } from '../../../form/positions/distances';
import { geolocationFailureReason } from '../../core/timeline/execution/geolocationFailure';

export interface MapCapturePoint extends Coordinates {
  /** In metres. */
  accuracy: number | null;
  timestamp: string | null;
}

export interface MapCaptureStatus {
  /** By the form. */
  required: boolean;
  status: string | null;
  errorCode: string | null;
}

/** Of a phone's captures some lie nowhere on earth. */
export function isValidCapturePoint(point: MapCapturePoint | null): point is MapCapturePoint {
  return point !== null && readCoordinates(point.latitude, point.longitude) !== null;
}

/** Empty when nothing is missing: it was captured, or nobody asked for it. */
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
