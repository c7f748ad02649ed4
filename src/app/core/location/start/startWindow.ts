import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import {
  buildFailedGeolocationCapture,
  type GeolocationErrorCode,
  geolocationErrorCapture,
  POSITION_ERROR,
  positionCapture,
} from '../captureRecords';
import type { LocationDeps } from '../locationDeps';
import { findObstacle } from '../requirement/obstacles';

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
  private rememberedAt: number | undefined;
  private disarm = () => {};
  private stopWatching = () => {};

  constructor(
    private readonly options: StartWindowOptions,
    private readonly deps: LocationDeps,
  ) {
    void this.open();
  }

  cancel() {
    this.isPending = false;
    this.disarm();
    this.stopWatching();
  }

  /** Ends the capture before a position was found, and returns why there is none. */
  settleNowForFinalization(): GeolocationCapture {
    this.cancel();
    return this.lastError ?? this.failed('TIMEOUT');
  }

  private async open() {
    const obstacle = await this.findObstacle({ asksPermission: true });
    const { startedAtMs, windowMs } = this.options;
    // the phone's clock may have been set back meanwhile
    const remainingMs = Math.min(windowMs, startedAtMs + windowMs - this.deps.now());
    if (obstacle) this.settle(this.failed(obstacle));
    else if (remainingMs <= 0) this.settle(this.failed('TIMEOUT'));
    else if (this.isPending) this.watch(remainingMs);
  }

  private watch(remainingMs: number) {
    const { positions } = this.deps;
    this.disarm = this.deps.after(remainingMs, () => void this.expire());
    try {
      const id = positions?.watchPosition(
        (fix) => this.consider(fix),
        (error) => void this.noteError(error),
        { enableHighAccuracy: true, timeout: remainingMs, maximumAge: 0 },
      );
      this.stopWatching = () => id !== undefined && positions?.clearWatch(id);
    } catch {
      this.settle(this.failed('CAPTURA_INDISPONIVEL'));
    }
  }

  private consider(fix: GeolocationPosition) {
    const { timestamp } = fix;
    const seemsOld = timestamp > 0 && timestamp < this.options.startedAtMs;
    // positions older than the start are from a cache, unless their time advances: then the phone's clock is ahead
    if (seemsOld) {
      this.rememberedAt ??= timestamp;
      if (timestamp <= this.rememberedAt) return;
    }
    const capture = positionCapture(fix, this.deps.now());
    if (capture) this.settle(capture);
  }

  /** Keeps waiting for a position, unless the worker must change a setting first. */
  private async noteError(error: GeolocationPositionError) {
    this.lastError = geolocationErrorCapture(error, this.deps.now());
    if (error.code === POSITION_ERROR.denied) return this.settle(this.lastError);
    const obstacle = await this.findObstacle({ asksPermission: false });
    if (obstacle) this.settle(this.failed(obstacle));
  }

  private async expire() {
    this.stopWatching();
    const timeout = this.failed('TIMEOUT');
    const obstacle = await this.findObstacle({ asksPermission: false });
    this.settle(obstacle ? this.failed(obstacle) : timeout);
  }

  private settle(capture: GeolocationCapture) {
    if (!this.isPending) return;
    this.cancel();
    this.options.onSettled(capture);
  }

  /** Ignores an unverifiable location state: it could be verified at the start, so the settings aren't the reason. */
  private async findObstacle(manner: { asksPermission: boolean }) {
    const obstacle = await findObstacle(this.deps, manner);
    return obstacle === 'LOCATION_STATE_UNVERIFIABLE' ? null : obstacle;
  }

  private failed(code: GeolocationErrorCode) {
    return buildFailedGeolocationCapture(code, this.deps.now());
  }
}
