/** A promise that is resolved from outside: whoever waits for it goes on when the gate is opened. */
export class Gate {
  open: () => void = () => {};
  readonly opened = new Promise<void>((resolve) => {
    this.open = resolve;
  });
}
