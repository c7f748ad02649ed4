const TAPS = 10;
const MAX_PAUSE_MS = 4_000;

/** Calls `onTenTaps` after ten taps with short pauses: they open a dialog that most users don't need. */
export function createTenTapDetector(onTenTaps: () => void, clock = Date.now) {
  let count = 0;
  let lastTap = 0;
  return {
    tap() {
      const now = clock();
      count = now - lastTap <= MAX_PAUSE_MS ? count + 1 : 1;
      lastTap = now;
      if (count < TAPS) return;
      count = 0;
      onTenTaps();
    },
    reset() {
      count = 0;
    },
  };
}
