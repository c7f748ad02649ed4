export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** The backend's clock. Tests move it forward to let tokens, locks and challenges expire. */
export interface Clock {
  now(): number;
  /** The current time as ISO text, always later than the last one returned, as clients compare versions by it. */
  timestamp(): string;
}

export function createClock(now: () => number): Clock {
  let latest = 0;
  return {
    now,
    timestamp: () => {
      latest = Math.max(latest + 1, now());
      return new Date(latest).toISOString();
    },
  };
}
