/**
 * Simulates the thread on which Android runs the operations of all plugins, one after the other: a slow one delays all
 * others. An operation that opens an activity releases the thread at once, and gets its result when the activity ends.
 */
export class PluginThread {
  private free = Promise.resolve();
  /** Lets the next operation start. */
  private endRunningMethod = () => {};

  run<Result>(method: () => Promise<Result>): Promise<Result> {
    const before = this.free;
    let endTurn = () => {};
    this.free = new Promise((resolve) => {
      endTurn = resolve;
    });
    return before.then(() => {
      this.endRunningMethod = endTurn;
      return method().finally(endTurn);
    });
  }

  /** Called by the running operation itself. */
  releaseThread() {
    this.endRunningMethod();
  }
}
