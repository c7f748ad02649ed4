/** Texts below the field of a rating: error, limits, and the meaning of its scale. */
import type { FormQuestion } from '../../../../../form/records/formRecords';
import { type NotaInputRules, notaInputRules, validateNotaValue } from '../../../../../form/scores/ratings';
import { formatNumberPtBr, parseTypedNumber } from '../../../../../text/numbers';

/** Returns '' if nothing is typed or the rating is valid. */
export function ratingErrorText(question: FormQuestion, typed: string): string {
  const text = typed.trim();
  return text ? (validateNotaValue(question, parseTypedNumber(text), text).message ?? '') : '';
}

export function ratingRangeHint({ max, decimalPlaces }: NotaInputRules): string {
  const places = decimalPlaces === 1 ? 'até 1 casa decimal' : `até ${decimalPlaces} casas decimais`;
  return `De 0 a ${formatNumberPtBr(max)} (${decimalPlaces > 0 ? places : 'somente inteiros'})`;
}

/** Explains the ends of the scale, such as `1: Ruim`; empty if the form has no explanation. */
export function ratingScaleCaption(question: FormQuestion): string {
  const { mode, max } = notaInputRules(question);
  const ends = [
    [mode === 'ESTRELAS' ? 1 : 0, question.classificacao_descricao_minima?.trim()],
    [max, question.classificacao_descricao_maxima?.trim()],
  ] as const;
  return ends
    .filter(([, meaning]) => meaning)
    .map(([value, meaning]) => `${formatNumberPtBr(value)}: ${meaning}`)
    .join(' · ');
}

/** Returns how many stars are filled: 0 for half stars and numbers beyond the scale. */
export function countFilledStars(typed: string, max: number): number {
  const value = parseTypedNumber(typed);
  return Number.isInteger(value) && value >= 1 && value <= max ? value : 0;
}
