import { CodedError } from '../../src/text/data/codedErrors';

/**
 * An error that the pages recognise by its code. The message begins with the code, too, as some pages read only the
 * message.
 */
export class ShellFailure extends CodedError {
  constructor(code: string, reason: string) {
    super(code, `${code}: ${reason}`);
  }
}
