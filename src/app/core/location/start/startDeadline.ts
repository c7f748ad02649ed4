/**
 * Until when a position counts as that of the start. The work goes on meanwhile, and one that is taken later would show
 * where the worker has gone since.
 */
import { geolocationRequiredAt } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import type { GeolocationMode } from '../../../../form/records/formRecords';

/** Without a connection the phone has only the satellites to go by, which takes longer. */
export function startCaptureWindowMs(isOffline: boolean): number {
  return isOffline ? 25_000 : 12_000;
}

export interface StartSituation {
  mode: GeolocationMode | null | undefined;
  isCorrection: boolean;
  persistedGeo: GeolocationCapture | null;
  /** The work was begun on another visit to the screen. */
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
