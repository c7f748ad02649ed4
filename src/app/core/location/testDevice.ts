/** Test double of a device: the test moves its clock, and triggers positions and errors. */
import type { LocationDeps } from './locationDeps';
import type { LocationRuntimeState } from './locationState';

interface PositionRequest {
  succeed: PositionCallback;
  fail?: PositionErrorCallback | null;
  options?: PositionOptions;
}

export class TestDevice implements LocationDeps {
  isSecure = true;
  state: LocationRuntimeState = { isSwitchedOn: true, isPermitted: true };
  page: PermissionState | null = null;
  userAllows = true;
  promptCount = 0;
  /** All requests so far, including watches. */
  readonly requests: PositionRequest[] = [];
  private time = Date.parse('2030-05-06T12:00:00Z');
  private readonly timers = new Set<{ at: number; action: () => void }>();

  readonly positions: LocationDeps['positions'] = {
    getCurrentPosition: (succeed, fail, options) => void this.requests.push({ succeed, fail, options }),
    watchPosition: (succeed, fail, options) => this.requests.push({ succeed, fail, options }) - 1,
    clearWatch: (id) => {
      // ignore later positions for a watch that was cleared
      this.requests[id] = { succeed: () => {} };
    },
  };

  now = () => this.time;

  startTimer(milliseconds: number, action: () => void) {
    const timer = { at: this.time + milliseconds, action };
    this.timers.add(timer);
    return () => void this.timers.delete(timer);
  }

  readLocationState = async () => this.state;

  async ensurePermission() {
    if (this.state.isPermitted) return true;
    this.promptCount += 1;
    this.state = { ...this.state, isPermitted: this.userAllows };
    return this.userAllows;
  }

  readPagePermission = async () => this.page;

  /** Advances the clock and runs due timers. Without an argument, only settles pending promises. */
  async advanceTime(milliseconds = 0) {
    await flushPromises();
    this.time += milliseconds;
    for (const timer of this.timers) {
      if (timer.at <= this.time && this.timers.delete(timer)) timer.action();
    }
    await flushPromises();
  }

  /** Resolves the latest request with a position. */
  async find(coords: Partial<GeolocationCoordinates> = {}, timestamp = this.time) {
    const found = { coords: { latitude: -19.9, longitude: -43.9, accuracy: 8, ...coords }, timestamp };
    this.requests.at(-1)?.succeed(found as GeolocationPosition);
    await flushPromises();
  }

  async fail(code: number) {
    this.requests.at(-1)?.fail?.({ code } as GeolocationPositionError);
    await flushPromises();
  }
}

const flushPromises = () => new Promise((resolve) => setTimeout(resolve));
