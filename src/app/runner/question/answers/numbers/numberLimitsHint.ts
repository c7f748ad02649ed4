/*
 * Builds the hint about allowed numbers from the finite limits of a question and its rule about
 * zero.
 */
import { numberLimitsOf } from '../../../../../form/answerChecks';
import type { FormQuestion } from '../../../../../form/records/formRecords';
import { formatNumberPtBr } from '../../../../../text/numbers';

/** Says which numbers a question allows; empty if it allows all. */
export function numberLimitsHint(question: FormQuestion): string {
  const { min, max } = numberLimitsOf(question);
  // Limits are tested as text from here on, so a limit of 0 isn't mistaken for a missing one.
  const [least, most] = [min, max].map((limit) => Number.isFinite(limit) && formatNumberPtBr(limit));
  const range =
    least && most ? `De ${least} a ${most}` : least ? `A partir de ${least}` : most && `Até ${most}`;
  // Zero is mentioned only where the range includes it: for -5 to 5, but not for 1 to 5.
  const isZeroRefused = question.permite_zero === false && min <= 0 && max >= 0;
  return isZeroRefused ? `${range || 'Qualquer número'}, exceto zero` : range || '';
}
