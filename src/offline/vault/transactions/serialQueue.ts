import { KeyedTasks } from '../../../client/keyedTasks';

/** Nothing that a queue does takes this long, unless it waits for the user. */
const PATIENCE = 10_000;

/**
 * Runs one operation at a time, in the order of the calls; one that fails doesn't stop the next. An operation that
 * waits for another one of the same queue waits behind itself for ever, and all others with it: the console then says
 * which queue it is.
 */
export class SerialQueue {
  private readonly tasks = new KeyedTasks();
  private waiting = 0;

  constructor(private readonly name: string) {}

  run<Result>(operation: () => Promise<Result>): Promise<Result> {
    this.waiting += 1;
    return this.tasks.run(this.name, async () => {
      this.waiting -= 1;
      const watch = setInterval(() => this.warn(), PATIENCE);
      try {
        return await operation();
      } finally {
        clearInterval(watch);
      }
    });
  }

  private warn(): void {
    if (this.waiting === 0) return;
    console.warn(`An operation of the ${this.name} holds up others. Does it wait for one of them?`);
  }
}
