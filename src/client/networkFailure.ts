import { isRecord } from '../text/data/records';

const NETWORK_CODES: unknown[] = ['ERR_NETWORK', 'ECONNABORTED'];
const NETWORK_MESSAGE = /network|offline|failed to fetch|load failed|timeout/i;

/**
 * Whether the server could not be reached, so that what the phone keeps may stand in for its answer. Any answer of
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
