import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import {
  buildFailedGeolocationCapture,
  buildPositionCapture,
  type GeolocationErrorCode,
  geolocationErrorCapture,
  POSITION_ERROR,
} from '../captureRecords';
import type { LocationDeps } from '../locationDeps';
import { findLocationAccessProblem } from '../requirement/locationAccess';

interface StartWindowOptions {
  /** When the execution was started: older positions from the device's cache don't count. */
  startedAtMs: number;
  windowMs: number;
  /** Called once, and never after `cancel` or `settleNowForFinalization`. */
  onSettled: (capture: GeolocationCapture) => void;
}

/**
 * Captures the first position after the start of an execution. Ends after a time limit, and doesn't block the worker.
 */
export class StartCaptureWindow {
  private isPending = true;
  private lastError: GeolocationCapture | null = null;
  /** Timestamp of the first position that seems older than the start. */
  private firstOldTimestamp: number | undefined;
  private cancelCaptureTimeout = () => {};
  private stopWatchingPosition = () => {};

  constructor(
    private readonly options: StartWindowOptions,
    private readonly deps: LocationDeps,
  ) {
    void this.beginPositionCapture();
  }

  cancel() {
    this.isPending = false;
    this.cancelCaptureTimeout();
    this.stopWatchingPosition();
  }

  /** Ends the capture before a position was found, and returns why there is none. */
  settleNowForFinalization(): GeolocationCapture {
    this.cancel();
    return this.lastError ?? this.buildFailedCapture('TIMEOUT');
  }

  private async beginPositionCapture() {
    const problem = await this.findLocationSettingProblem({ promptsUser: true });
    const { startedAtMs, windowMs } = this.options;
    // never longer than `windowMs`, even if the phone's clock was set back
    const remainingMs = Math.min(windowMs, startedAtMs + windowMs - this.deps.now());
    if (problem) this.finishPositionCapture(this.buildFailedCapture(problem));
    else if (remainingMs <= 0) this.finishPositionCapture(this.buildFailedCapture('TIMEOUT'));
    else if (this.isPending) this.watchPosition(remainingMs);
  }

  private watchPosition(remainingMs: number) {
    const { positions } = this.deps;
    this.cancelCaptureTimeout = this.deps.startTimer(remainingMs, () => void this.onCaptureTimeout());
    try {
      const id = positions?.watchPosition(
        (fix) => this.onPosition(fix),
        (error) => void this.onPositionError(error),
        { enableHighAccuracy: true, timeout: remainingMs, maximumAge: 0 },
      );
      this.stopWatchingPosition = () => id !== undefined && positions?.clearWatch(id);
    } catch {
      this.finishPositionCapture(this.buildFailedCapture('CAPTURA_INDISPONIVEL'));
    }
  }

  private onPosition(fix: GeolocationPosition) {
    const { timestamp } = fix;
    const seemsOld = timestamp > 0 && timestamp < this.options.startedAtMs;
    // ignores positions from before the start, as they come from a cache. If their time advances, they are new, and the
    // phone's clock is ahead.
    if (seemsOld) {
      this.firstOldTimestamp ??= timestamp;
      if (timestamp <= this.firstOldTimestamp) return;
    }
    const capture = buildPositionCapture(fix, this.deps.now());
    if (capture) this.finishPositionCapture(capture);
  }

  /** Keeps waiting for a position, unless the worker must change a setting first. */
  private async onPositionError(error: GeolocationPositionError) {
    const failure = geolocationErrorCapture(error, this.deps.now());
    this.lastError = failure;
    // before a denial counts: Chromium also reports one to a page that is being closed, which never gets past this call
    const problem = await this.findLocationSettingProblem({ promptsUser: false });
    if (problem) this.finishPositionCapture(this.buildFailedCapture(problem));
    else if (error.code === POSITION_ERROR.denied) this.finishPositionCapture(failure);
  }

  private async onCaptureTimeout() {
    this.stopWatchingPosition();
    const timeout = this.buildFailedCapture('TIMEOUT');
    const problem = await this.findLocationSettingProblem({ promptsUser: false });
    this.finishPositionCapture(problem ? this.buildFailedCapture(problem) : timeout);
  }

  private finishPositionCapture(capture: GeolocationCapture) {
    if (!this.isPending) return;
    this.cancel();
    this.options.onSettled(capture);
  }

  /**
   * Finds a setting that prevents the capture. If the phone can't tell its location settings, the capture goes on, as
   * they were checked at the start.
   */
  private async findLocationSettingProblem(options: { promptsUser: boolean }) {
    const problem = await findLocationAccessProblem(this.deps, options);
    return problem === 'LOCATION_STATE_UNVERIFIABLE' ? null : problem;
  }

  private buildFailedCapture(code: GeolocationErrorCode) {
    return buildFailedGeolocationCapture(code, this.deps.now());
  }
}
