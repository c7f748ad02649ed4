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
  /** When the work began: what the device remembers from before doesn't count. */
  startedAtMs: number;
  windowMs: number;
  /** Called once, and no more after `cancel` or `settleNowForFinalization`. */
  onSettled: (capture: GeolocationCapture) => void;
}

/** Watches for the first position after the start, for a limited time, while the worker goes on working. */
export class StartCaptureWindow {
  private isPending = true;
  private lastError: GeolocationCapture | null = null;
  /** The time of the first position that seems older than the work. */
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

  /** The work ends before a position was found. */
  settleNowForFinalization(): GeolocationCapture {
    this.cancel();
    return this.lastError ?? this.failed('TIMEOUT');
  }

  private async open() {
    const obstacle = await this.findObstacle({ asksPermission: true });
    const { startedAtMs, windowMs } = this.options;
    // the clock may have been set back meanwhile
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
    // satellites know the true time: where a newer one follows, this phone's clock runs ahead
    if (seemsOld) {
      this.rememberedAt ??= timestamp;
      if (timestamp <= this.rememberedAt) return;
    }
    const capture = positionCapture(fix, this.deps.now());
    if (capture) this.settle(capture);
  }

  /** The device goes on looking, unless the worker has to change something first. */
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

  /** The device could tell before the work began, so a look that fails now says nothing about its settings. */
  private async findObstacle(manner: { asksPermission: boolean }) {
    const obstacle = await findObstacle(this.deps, manner);
    return obstacle === 'LOCATION_STATE_UNVERIFIABLE' ? null : obstacle;
  }

  private failed(code: GeolocationErrorCode) {
    return buildFailedGeolocationCapture(code, this.deps.now());
  }
}
