import { CodedError } from '../../../src/text/data/codedErrors';
import { refusedValue } from '../http/failures';

/** The program's own checks, so that the server takes what a phone has taken. Their refusals become ordinary ones. */
export function checked<Value>(check: () => Value, message?: string): Value {
  try {
    return check();
  } catch (failure) {
    throw failure instanceof CodedError ? refusedValue(message ?? failure.message) : failure;
  }
}
