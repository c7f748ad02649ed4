/**
 * Limits how many background requests run at once. Browsers open only six connections to a server: on a slow network,
 * what the user requests would otherwise wait for minutes.
 */
export function limitConcurrency(maxRunning: number) {
  let running = 0;
  const waiting: (() => void)[] = [];
  return async <Result>(task: () => Promise<Result>): Promise<Result> => {
    while (running >= maxRunning) await new Promise<void>((takeTurn) => waiting.push(takeTurn));
    running += 1;
    try {
      return await task();
    } finally {
      running -= 1;
      waiting.shift()?.();
    }
  };
}
