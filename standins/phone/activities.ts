/**
 * Milliseconds until the simulated user has unlocked the screen, taken a photo, chosen a file or answered a question.
 */
const ACTIVITY_TIME = 200;

/** Runs `ask` as an Android activity and returns its result. */
export type OpenActivity = <Result>(ask: () => Result | Promise<Result>) => Promise<Result>;

/**
 * Simulates screen lock, camera, file picker and permission dialogs. They aren't part of the app, which is in the
 * background meanwhile. The page gets the result before the app returns to the foreground.
 */
export function createActivityOpener(setForeground: (isInFront: boolean) => void): OpenActivity {
  let open = 0;

  function close() {
    open -= 1;
    if (open === 0) setForeground(true);
  }

  return async (ask) => {
    open += 1;
    setForeground(false);
    try {
      await new Promise((resolve) => setTimeout(resolve, ACTIVITY_TIME));
      return await ask();
    } finally {
      setTimeout(close);
    }
  };
}
