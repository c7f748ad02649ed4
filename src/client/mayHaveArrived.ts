import { normaliseError } from './errors';

/**
 * Whether the server may have done what was asked although it was not heard: no response came, or only somebody's word
 * that the server is in trouble.
 */
export function mayHaveArrived(failure: unknown): boolean {
  const { isNetworkError, status = 0 } = normaliseError(failure);
  return isNetworkError === true || status >= 500 || status === 408;
}
