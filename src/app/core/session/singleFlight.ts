interface Flight<T> {
  contextKey: string;
  task: Promise<T>;
}

/** Shares one running task among callers that need the same result at the same time. */
export class SingleFlight<T> {
  private activeFlight: Flight<T> | null = null;

  /** Returns the running task for this key, or starts it. */
  run(contextKey: string, work: () => Promise<T>): Promise<T> {
    if (this.activeFlight?.contextKey === contextKey) return this.activeFlight.task;
    const flight: Flight<T> = {
      contextKey,
      task: work().finally(() => {
        if (this.activeFlight === flight) this.activeFlight = null;
      }),
    };
    this.activeFlight = flight;
    return flight.task;
  }

  /** Resolves when the running task has ended, even if it failed. */
  async waitForRunningTask(): Promise<void> {
    await Promise.allSettled([this.activeFlight?.task]);
  }

  /** Makes the next call start a new task. Callers of the running one still get its result. */
  clear(): void {
    this.activeFlight = null;
  }
}
