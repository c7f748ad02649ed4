/**
 * Runs tasks with the same key one after the other, in the order of the calls, even if one fails. Tasks with different
 * keys don't wait for each other.
 */
export class KeyedQueue {
  /** Last task of each key that is busy. The next one waits for it. */
  private readonly tails = new Map<string, Promise<unknown>>();

  runAfterPreviousTasks<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
    const previous = this.tails.get(key) ?? Promise.resolve();
    const result = previous.then(task, task);
    this.tails.set(key, result);
    const free = () => {
      if (this.tails.get(key) === result) this.tails.delete(key);
    };
    result.then(free, free);
    return result;
  }

  /** Without a key, returns whether any task is running or waiting. */
  hasUnfinishedTask(key?: string): boolean {
    return key === undefined ? this.tails.size > 0 : this.tails.has(key);
  }
}
