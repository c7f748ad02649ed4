/** A failure that the pages know by its code. The message begins with it, as some of them look only there. */
export class ShellFailure extends Error {
  constructor(
    readonly code: string,
    reason: string,
  ) {
    super(`${code}: ${reason}`);
  }
}
