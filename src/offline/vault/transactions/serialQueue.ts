/** Milliseconds until a running operation that blocks others is reported. Only waiting for the user takes this long. */
const PATIENCE = 10_000;

type Turn = () => Promise<void>;

/**
 * Runs one operation at a time, in the order of the calls, also after a failure. An operation that awaits another one
 * of the same queue is a deadlock: the console then names the queue.
 */
export class SerialQueue {
  private readonly waiting: Turn[] = [];
  private readonly urgent: Turn[] = [];
  private isRunning = false;

  constructor(private readonly name: string) {}

  /** Urgent operations run before all others that wait. */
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
