/** Formats answers as text for reports, reviews, histories and comparisons. */
import { formatCellNumber } from '../text/cells';
import { formatNumberPtBr, formatPoints } from '../text/numbers';
import { isoDateToBr } from '../text/time/dates';
import { chosenOptionIds, isOptionChosen, type StoredAnswer } from './answers';
import { findYesNoOption } from './formItems';
import { type AnswerValueField, answerValueFieldOf } from './questionTypes';
import type { FormOption, FormQuestion } from './records/formRecords';
import { notaInputRules, type RatingSettings } from './scores/ratings';

/** An answer whose number may be text, as in comparisons between server and phone. */
interface DisplayedAnswer extends Omit<StoredAnswer, 'pergunta_id' | 'valor_numero'> {
  valor_numero?: number | string | null;
}

/** Returns one text for each chosen option, a single text for any other answer, and none for an empty one. */
export function formatAnswerValues(question: FormQuestion, answer: DisplayedAnswer): string[] {
  const field = answerValueFieldOf(question);
  return field ? [VALUE_FORMATTERS[field](answer, question)].flat().filter(Boolean) : [];
}

/** Returns the answer in one line; null if it is empty. */
export function formatAnswer(question: FormQuestion, answer: DisplayedAnswer): string | null {
  return formatAnswerValues(question, answer).join(', ') || null;
}

const VALUE_FORMATTERS: Record<
  AnswerValueField,
  (answer: DisplayedAnswer, question: FormQuestion) => string | string[]
> = {
  valor_texto: ({ valor_texto }) => valor_texto?.trim() ?? '',
  valor_numero: ({ valor_numero }) => formatCellNumber(valor_numero),
  valor_booleano: (answer, question) =>
    answer.valor_booleano == null
      ? formatChosenOptions(answer, question)
      : yesNoOptionName(question, answer.valor_booleano),
  valor_data: ({ valor_data }) => isoDateToBr(valor_data) || (valor_data ?? ''),
  valor_hora: ({ valor_hora }) => valor_hora?.replace(/^(\d\d:\d\d):00$/, '$1') ?? '',
  opcao_id: formatChosenOptions,
  opcao_ids: formatChosenOptions,
};

/**
 * Returns option names in the form's order. Names that the server sent with the answer are used only if the form no
 * longer has the options.
 */
function formatChosenOptions(answer: DisplayedAnswer, question: FormQuestion): string[] {
  const ids = chosenOptionIds(question, answer);
  for (const options of [question.options, answer.opcoes ?? []]) {
    const chosen = options.filter((option) => isOptionChosen(option, ids));
    const names = chosen.map(({ descricao }) => descricao).filter(Boolean);
    if (names.length > 0) return names;
  }
  return ids.length > 1 ? [`${ids.length} opções selecionadas`] : ids.map(() => 'Opção selecionada');
}

const yesNoOptionName = (question: FormQuestion, answer: boolean) =>
  findYesNoOption(question, answer)?.descricao ?? (answer ? 'Sim' : 'Não');

/**
 * Returns the option's name, with its points if the question is scored. `missingPoints` is shown for an option without
 * points; null shows none.
 */
export function optionLabelWithPoints(
  question: Pick<FormQuestion, 'pontua'>,
  { descricao, pontuacao }: Pick<FormOption, 'descricao' | 'pontuacao'>,
  missingPoints: 0 | null = 0,
): string {
  const points = pontuacao ?? missingPoints;
  return question.pontua && points !== null ? `${descricao} (${formatPoints(points)})` : descricao;
}

export function yesNoLabel(question: FormQuestion, answer: boolean, missingPoints?: 0 | null): string {
  const option = findYesNoOption(question, answer);
  return option ? optionLabelWithPoints(question, option, missingPoints) : yesNoOptionName(question, answer);
}

/** Formats a rating as "3,6 / 5". Stars are rounded to whole numbers. */
export function formatRating(question: RatingSettings, value: number): string {
  const { mode, max } = notaInputRules(question);
  return `${formatNumberPtBr(mode === 'ESTRELAS' ? Math.round(value) : value)} / ${formatNumberPtBr(max)}`;
}
