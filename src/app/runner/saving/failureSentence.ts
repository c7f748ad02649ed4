import { errorText } from '../../../client/errors';
import { offlineUnavailableReason } from '../../../offline/runnerReadiness/unavailableReason';

export const isBareCode = (text: string) => /^[A-Z][A-Z\d_]+(:|$)/.test(text);

/** The phone's stores fail with codes, which say nothing to the worker: each of them has its sentence. */
export function failureSentence(failure: unknown): string {
  const text = errorText(failure);
  return isBareCode(text) ? offlineUnavailableReason(failure).reason : text;
}
