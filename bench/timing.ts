/** Returns the milliseconds that each round took. */
export async function measureRounds(rounds: number, work: () => unknown): Promise<number[]> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  return times;
}

/** Returns the fastest round in milliseconds, as other processes on the machine can only slow one down. */
export async function measureFastest(rounds: number, work: () => unknown): Promise<number> {
  return Math.min(...(await measureRounds(rounds, work)));
}

export function median(times: readonly number[]): number {
  return times.toSorted((a, b) => a - b)[times.length >> 1] ?? 0;
}
