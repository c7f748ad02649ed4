/** Milliseconds until a running operation that blocks others is reported. Only waiting for the user takes this long. */
const BLOCKED_WARNING_DELAY = 10_000;

type QueuedOperation = () => Promise<void>;

/**
 * Runs one operation at a time, in the order of the calls, also after a failure. An operation that awaits another one
 * of the same queue is a deadlock: the console then names the queue.
 */
export class SerialQueue {
  private readonly waiting: QueuedOperation[] = [];
  private readonly urgent: QueuedOperation[] = [];
  private isRunning = false;

  constructor(private readonly name: string) {}

  /** Urgent operations run before all others that wait. */
  enqueueOperation<Result>(operation: () => Promise<Result>, isUrgent = false): Promise<Result> {
    return new Promise((resolve, reject) => {
      const list = isUrgent ? this.urgent : this.waiting;
      list.push(() => Promise.resolve().then(operation).then(resolve, reject));
      if (!this.isRunning) void this.runQueuedOperations();
    });
  }

  private async runQueuedOperations(): Promise<void> {
    this.isRunning = true;
    for (
      let queuedOperation = this.takeNextOperation();
      queuedOperation;
      queuedOperation = this.takeNextOperation()
    ) {
      const watch = setInterval(() => this.warnIfQueueBlocked(), BLOCKED_WARNING_DELAY);
      await queuedOperation();
      clearInterval(watch);
    }
    this.isRunning = false;
  }

  private takeNextOperation(): QueuedOperation | undefined {
    return this.urgent.shift() ?? this.waiting.shift();
  }

  private warnIfQueueBlocked(): void {
    if (this.urgent.length + this.waiting.length === 0) return;
    console.warn(`An operation of the ${this.name} holds up others. Does it wait for one of them?`);
  }
}
