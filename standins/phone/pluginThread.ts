/**
 * Android runs the methods of all plugins on one thread, in the order of the calls: a slow one holds up every other.
 * A method that opens an activity returns at once, and gets its result when the activity ends.
 */
export class PluginThread {
  private free = Promise.resolve();
  /** Ends the turn of the method that is running. */
  private endTurn = () => {};

  run<Result>(method: () => Promise<Result>): Promise<Result> {
    const before = this.free;
    let endTurn = () => {};
    this.free = new Promise((resolve) => {
      endTurn = resolve;
    });
    return before.then(() => {
      this.endTurn = endTurn;
      return method().finally(endTurn);
    });
  }

  /** Called by the running method itself. */
  returnEarly() {
    this.endTurn();
  }
}
