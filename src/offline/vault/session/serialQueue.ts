/**
 * Runs one operation at a time, in the order of the calls; one that fails doesn't stop the next.
 *
 * An operation that waits for another one of the same queue would wait behind itself for ever. Development
 * builds and tests notice it at once: in Chromium and Node.js the stack of an error lists not only who called a
 * function, but also who awaits its result. Each operation looks whether the running one is on that list.
 * Callers that merely queue behind it never are, even when the running operation itself has started them.
 * What this can't see: a result that is awaited only some time after the call, or by several callers.
 */
export class SerialQueue {
  private last: Promise<void> = Promise.resolve();
  /** Stands in the stack of everything that the running operation waits for. */
  private readonly holder: string;
  private isHeld = false;

  constructor(name: string) {
    this.holder = `operation of the ${name}`;
    Object.defineProperty(this.hold, 'name', { value: this.holder });
  }

  async run<Result>(operation: () => Promise<Result>): Promise<Result> {
    const previous = this.last;
    let finish = () => {};
    this.last = new Promise((resolve) => {
      finish = resolve;
    });
    try {
      if (import.meta.env?.DEV && this.isHeld) await assertNotAwaitedBy(this.holder);
      await previous;
      return await this.hold(operation);
    } finally {
      // an operation that was refused before its turn must not let the next one overtake the running one
      previous.then(finish);
    }
  }

  private readonly hold = async <Result>(operation: () => Promise<Result>) => {
    this.isHeld = true;
    try {
      return await operation();
    } finally {
      this.isHeld = false;
    }
  };
}

async function assertNotAwaitedBy(holder: string): Promise<void> {
  // the caller begins to await the result after the call, and one turn later if it only hands it on
  await null;
  await null;
  const limit = Error.stackTraceLimit;
  Error.stackTraceLimit = Number.POSITIVE_INFINITY;
  const { stack } = new Error();
  Error.stackTraceLimit = limit;
  if (stack?.includes(holder)) {
    throw new Error(
      `An ${holder} waits for another one, which would never begin. It may use only what it was handed.`,
    );
  }
}
