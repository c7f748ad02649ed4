/**
 * A browser opens six connections to a server. What the program asks for by itself takes turns on some of them, so that
 * others stay free for what people do: on a thin line that would stand behind it for minutes.
 */
export function limitConcurrency(most: number) {
  let running = 0;
  const waiting: (() => void)[] = [];
  return async <Result>(task: () => Promise<Result>): Promise<Result> => {
    while (running >= most) await new Promise<void>((takeTurn) => waiting.push(takeTurn));
    running += 1;
    try {
      return await task();
    } finally {
      running -= 1;
      waiting.shift()?.();
    }
  };
}
