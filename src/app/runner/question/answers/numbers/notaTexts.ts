/** What the field for a rating says below itself. */
import type { FormQuestion } from '../../../../../form/records/formRecords';
import { type NotaInputRules, notaInputRules, validateNotaValue } from '../../../../../form/scores/ratings';
import { formatNumberPtBr, parseTypedNumber } from '../../../../../text/numbers';

/** Empty where nothing is typed, or nothing is wrong. */
export function notaError(question: FormQuestion, typed: string): string {
  const text = typed.trim();
  return text ? (validateNotaValue(question, parseTypedNumber(text), text).message ?? '') : '';
}

export function notaRangeHint({ max, decimalPlaces }: NotaInputRules): string {
  const places = decimalPlaces === 1 ? 'até 1 casa decimal' : `até ${decimalPlaces} casas decimais`;
  return `De 0 a ${formatNumberPtBr(max)} (${decimalPlaces > 0 ? places : 'somente inteiros'})`;
}

/** What the ends of the scale mean; empty when the form doesn't say. */
export function notaScaleCaption(question: FormQuestion): string {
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

/** 0 for none: half stars and numbers beyond the scale are shown as no choice. */
export function chosenStars(typed: string, max: number): number {
  const value = parseTypedNumber(typed);
  return Number.isInteger(value) && value >= 1 && value <= max ? value : 0;
}
