import { errorText } from '../../../client/errors';
import { offlineUnavailableReason } from '../../../offline/runnerReadiness/unavailableReason';

const BARE_CODE = /^[A-Z][A-Z\d_]+(:|$)/;

/** The phone's stores fail with codes, which say nothing to the worker: each of them has its sentence. */
export function failureSentence(failure: unknown): string {
  const text = errorText(failure);
  return BARE_CODE.test(text) ? offlineUnavailableReason(failure).reason : text;
}
