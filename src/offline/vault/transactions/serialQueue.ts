/** Nothing that a queue does takes this long, unless it waits for the user. */
const PATIENCE = 10_000;

type Turn = () => Promise<void>;

/**
 * Runs one operation at a time, in the order of the calls; one that fails doesn't stop the next. An operation that
 * waits for another one of the same queue waits behind itself for ever, and all others with it: the console then says
 * which queue it is.
 */
export class SerialQueue {
  private readonly waiting: Turn[] = [];
  private readonly urgent: Turn[] = [];
  private isRunning = false;

  constructor(private readonly name: string) {}

  /** What is urgent begins before all that waits and isn't. */
  run<Result>(operation: () => Promise<Result>, isUrgent = false): Promise<Result> {
    return new Promise((resolve, reject) => {
      const lane = isUrgent ? this.urgent : this.waiting;
      lane.push(() => Promise.resolve().then(operation).then(resolve, reject));
      if (!this.isRunning) void this.runAll();
    });
  }

  private async runAll(): Promise<void> {
    this.isRunning = true;
    for (let turn = this.next(); turn; turn = this.next()) {
      const watch = setInterval(() => this.warn(), PATIENCE);
      await turn();
      clearInterval(watch);
    }
    this.isRunning = false;
  }

  private next(): Turn | undefined {
    return this.urgent.shift() ?? this.waiting.shift();
  }

  private warn(): void {
    if (this.urgent.length + this.waiting.length === 0) return;
    console.warn(`An operation of the ${this.name} holds up others. Does it wait for one of them?`);
  }
}
