import { errorText } from '../../../client/errors';
import { offlineUnavailableReason } from '../../../offline/runnerReadiness/unavailableReason';

export const isErrorCode = (text: string) => /^[A-Z][A-Z\d_]+(:|$)/.test(text);

/** Translates the error codes of the phone's stores into sentences for the worker. */
export function formatFailure(failure: unknown): string {
  const text = errorText(failure);
  return isErrorCode(text) ? offlineUnavailableReason(failure).reason : text;
}
