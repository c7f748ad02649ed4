/** How long the user takes to pass a lock, take a photo, choose a file or decide on a question. */
const VISIT_TIME = 200;

/** Does `ask` in an activity of Android, and ends with its result. */
export type OpenActivity = <Result>(ask: () => Result | Promise<Result>) => Promise<Result>;

/**
 * Screen lock, camera, choice of files and permission questions are not part of the app: it waits behind them in the
 * background, and the result reaches the page before the return does.
 */
export function createActivities(setForeground: (isInFront: boolean) => void): OpenActivity {
  let open = 0;

  function close() {
    open -= 1;
    if (open === 0) setForeground(true);
  }

  return async (ask) => {
    open += 1;
    setForeground(false);
    try {
      await new Promise((resolve) => setTimeout(resolve, VISIT_TIME));
      return await ask();
    } finally {
      setTimeout(close);
    }
  };
}
