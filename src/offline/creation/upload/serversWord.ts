import { type Refusal, refusalOf } from '../../refusals';

/** What the server says of the work itself; null where it hasn't looked, or where the next run settles it. */
export function serversWord(failure: unknown): Refusal | null {
  const refusal = refusalOf(failure);
  const isAboutWork =
    refusal.holds === 'this' &&
    refusal.status !== undefined &&
    // a photo's upload has just brought the answer: the next run finds and replaces it
    refusal.code !== 'ANSWER_EXISTS';
  return isAboutWork ? refusal : null;
}
