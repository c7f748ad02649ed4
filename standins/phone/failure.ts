import { CodedError } from '../../src/text/data/codedErrors';

/** A failure that the pages know by its code. The message begins with it, as some of them look only there. */
export class ShellFailure extends CodedError {
  constructor(code: string, reason: string) {
    super(code, `${code}: ${reason}`);
  }
}
