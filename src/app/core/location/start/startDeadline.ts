/**
 * Decides how long after the start a position still counts as the start position. The worker may move on while filling
 * the execution, so a later one would show another place.
 */
import { geolocationRequiredAt } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import type { GeolocationMode } from '../../../../form/records/formRecords';

/** Longer without a connection, as the phone then depends on satellites alone. */
export function startCaptureWindowMs(isOffline: boolean): number {
  return isOffline ? 25_000 : 12_000;
}

export interface StartSituation {
  mode: GeolocationMode | null | undefined;
  isCorrection: boolean;
  persistedGeo: GeolocationCapture | null;
  /** The execution was started before the runner was opened this time. */
  startedBeforeSession: boolean;
  hasPersistedWork: boolean;
  initialStartAttemptAtMs: number | null;
  windowMs: number;
}

export type StartWindowDecision =
  | {
      allowed: false;
      reason:
        | 'NOT_REQUIRED'
        | 'ALREADY_PERSISTED'
        | 'HISTORICAL_START_CONSOLIDATED'
        | 'INITIAL_WINDOW_ELAPSED';
    }
  | { allowed: true; reason: 'PRE_START' | 'WITHIN_INITIAL_WINDOW'; anchorStartedAtMs: number };

export function decideStartCaptureWindow(situation: StartSituation, nowMs: number): StartWindowDecision {
  const { mode, isCorrection, initialStartAttemptAtMs, windowMs } = situation;
  if (!geolocationRequiredAt(mode, 'START', isCorrection)) return { allowed: false, reason: 'NOT_REQUIRED' };
  if (situation.persistedGeo) return { allowed: false, reason: 'ALREADY_PERSISTED' };
  if (situation.startedBeforeSession) return { allowed: false, reason: 'HISTORICAL_START_CONSOLIDATED' };
  if (!situation.hasPersistedWork) return { allowed: true, reason: 'PRE_START', anchorStartedAtMs: nowMs };
  if (initialStartAttemptAtMs === null) return { allowed: false, reason: 'HISTORICAL_START_CONSOLIDATED' };
  if (nowMs - initialStartAttemptAtMs >= windowMs)
    return { allowed: false, reason: 'INITIAL_WINDOW_ELAPSED' };
  return { allowed: true, reason: 'WITHIN_INITIAL_WINDOW', anchorStartedAtMs: initialStartAttemptAtMs };
}
