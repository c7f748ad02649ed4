import { isCancel } from 'axios';
import { isRecord } from '../text/data/records';
import { isHttpClientError } from './errors';

const NETWORK_CODES: unknown[] = ['ERR_NETWORK', 'ECONNABORTED'];
const NETWORK_MESSAGE = /network|offline|failed to fetch|load failed|timeout/i;

/**
 * Whether the server could not be reached, so that what the phone keeps may stand in for its response. Any response of
 * the server counts as reaching it, also a refusal.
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

/**
 * Whether the fault may pass by itself: there was no response, or one that says the server is in trouble. A request
 * that was called off tells of neither.
 */
export function isServerOutOfReach(failure: unknown): boolean {
  if (!isHttpClientError(failure) || isCancel(failure)) return false;
  return !failure.response || failure.response.status >= 500;
}
