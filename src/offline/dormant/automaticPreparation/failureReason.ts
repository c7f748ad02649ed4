/*
 * Turns whatever a preparation threw into one line of text, trying the most specific cause first
 * and falling back to the normalised message.
 */
import { normaliseError } from '../../../client/errors';
import { offlineNetworkUnavailable } from '../../vault/offlineAvailability';
import {
  describeLocalFirstPreparationFailure,
  LocalFirstPreparationFailure,
} from '../preparation/preparationFailure';

/** Returns a text for the worker, or an error code that support knows. */
export function preparationFailureReason(failure: unknown): string {
  if (failure instanceof LocalFirstPreparationFailure) return describeLocalFirstPreparationFailure(failure);
  const { status, isNetworkError, message } = normaliseError(failure);
  if (status === 401 || status === 403) return 'Autorização recusada; conecte-se e verifique o acesso.';
  // Any other failure while the phone is offline counts as a lost connection too, so its own
  // message doesn't reach the worker.
  if (isNetworkError || offlineNetworkUnavailable()) return 'Conexão interrompida; preparação pendente.';
  return message;
}
