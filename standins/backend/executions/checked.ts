import { CodedError } from '../../../src/text/data/codedErrors';
import { refusedValue } from '../http/failures';

/**
 * Runs a validation of the client, so that the server accepts exactly what phones accept. Its errors become error
 * responses.
 */
export function checked<Value>(check: () => Value, message?: string): Value {
  try {
    return check();
  } catch (failure) {
    throw failure instanceof CodedError ? refusedValue(message ?? failure.message) : failure;
  }
}
