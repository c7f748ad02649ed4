/**
 * Lets the tasks of one key run one after the other, in the order of the calls. A task that fails doesn't stop the
 * next one, and tasks of different keys know nothing of each other.
 */
export class KeyedQueue {
  /** For each key that is busy, what the next task has to wait for. */
  private readonly tails = new Map<string, Promise<unknown>>();

  run<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
    const previous = this.tails.get(key) ?? Promise.resolve();
    const result = previous.then(task, task);
    this.tails.set(key, result);
    const free = () => {
      if (this.tails.get(key) === result) this.tails.delete(key);
    };
    result.then(free, free);
    return result;
  }

  /** Without a key: whether any task at all runs or waits. */
  isBusy(key?: string): boolean {
    return key === undefined ? this.tails.size > 0 : this.tails.has(key);
  }
}
