/** Saves that are under way, whatever they save. */
export class RunningSaves {
  private readonly running = new Set<Promise<unknown>>();

  track<Result>(work: Promise<Result>): Promise<Result> {
    this.running.add(work);
    const settle = () => this.running.delete(work);
    work.then(settle, settle);
    return work;
  }

  /** Also waits for what begins meanwhile. How each of them ended is told elsewhere. */
  async whenSettled(): Promise<void> {
    while (this.running.size > 0) await Promise.allSettled(this.running);
  }
}
