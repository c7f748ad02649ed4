import { normaliseError } from './errors';

/**
 * Whether the server may have processed a request that failed: there was no response, or only one that reports trouble
 * with the server.
 */
export function mayRequestHaveSucceeded(failure: unknown): boolean {
  const { isNetworkError, status = 0 } = normaliseError(failure);
  return isNetworkError === true || status >= 500 || status === 408;
}
