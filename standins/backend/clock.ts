export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** The backend's time. A test may move it to see tokens, locks and challenges run out. */
export interface Clock {
  now(): number;
  /** The present as text, later than every one handed out before: clients tell versions apart by it. */
  stamp(): string;
}

export function createClock(now: () => number): Clock {
  let latest = 0;
  return {
    now,
    stamp: () => {
      latest = Math.max(latest + 1, now());
      return new Date(latest).toISOString();
    },
  };
}
