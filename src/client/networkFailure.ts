import { isCancel } from 'axios';
import { isRecord } from '../text/data/records';
import { isHttpClientError } from './errors';

const NETWORK_CODES: unknown[] = ['ERR_NETWORK', 'ECONNABORTED'];
const NETWORK_MESSAGE = /network|offline|failed to fetch|load failed|timeout/i;

/**
 * Whether the server couldn't be reached, so that the phone's copy may replace the response. Any response means that it
 * was reached, even a refusal.
 */
export function isNetworkFailure(failure: unknown): boolean {
  if (isRecord(failure)) {
    const { isNetworkError, response, code, message } = failure;
    if (isNetworkError === true) return true;
    if (response != null) return false;
    if (NETWORK_CODES.includes(code)) return true;
    if (typeof message === 'string' && NETWORK_MESSAGE.test(message)) return true;
  }
  return !navigator.onLine;
}

/** Whether a retry may help: there was no response, or a server error. False for cancelled requests. */
export function isServerUnavailableError(failure: unknown): boolean {
  if (!isHttpClientError(failure) || isCancel(failure)) return false;
  return !failure.response || failure.response.status >= 500;
}
