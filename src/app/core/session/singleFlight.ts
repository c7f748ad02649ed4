interface Flight<T> {
  contextKey: string;
  task: Promise<T>;
}

/** Lets callers that want the same thing at the same time share one piece of work. */
export class SingleFlight<T> {
  private activeFlight: Flight<T> | null = null;

  /** Joins the work under way for this context, or starts it. */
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

  /** Ends with the work under way, however that ends. */
  async whenLanded(): Promise<void> {
    await Promise.allSettled([this.activeFlight?.task]);
  }

  /** The next call starts afresh; whoever waits for the running work still gets its result. */
  clear(): void {
    this.activeFlight = null;
  }
}
