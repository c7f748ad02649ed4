/** Answers in words, for those who read them: in reports, reviews, histories and comparisons. */
import { formatCellNumber } from '../text/cells';
import { formatNumberPtBr, formatPoints } from '../text/numbers';
import { isoDateToBr } from '../text/time/dates';
import { chosenOptionIds, type StoredAnswer } from './answers';
import { allIdsOf, findYesNoOption } from './formItems';
import { type AnswerValueField, valueFieldOf } from './questionTypes';
import type { FormOption, FormQuestion } from './records/formRecords';
import { type NotaConfig, notaInputRules } from './scores/ratings';

/** Where server and phone compare answers, numbers are text. */
interface ReadAnswer extends Omit<StoredAnswer, 'pergunta_id' | 'valor_numero'> {
  valor_numero?: number | string | null;
}

/** A text for each option that was chosen, else a single one; none where the answer holds no value. */
export function answerTexts(question: FormQuestion, answer: ReadAnswer): string[] {
  const field = valueFieldOf(question);
  return field ? [TEXTS[field](answer, question)].flat().filter(Boolean) : [];
}

/** The same in one line; null where the answer holds no value. */
export function answerText(question: FormQuestion, answer: ReadAnswer): string | null {
  return answerTexts(question, answer).join(', ') || null;
}

const TEXTS: Record<AnswerValueField, (answer: ReadAnswer, question: FormQuestion) => string | string[]> = {
  valor_texto: ({ valor_texto }) => valor_texto?.trim() ?? '',
  valor_numero: ({ valor_numero }) => formatCellNumber(valor_numero),
  valor_booleano: (answer, question) =>
    answer.valor_booleano == null
      ? chosenOptionTexts(answer, question)
      : yesNoName(question, answer.valor_booleano),
  valor_data: ({ valor_data }) => isoDateToBr(valor_data) || (valor_data ?? ''),
  valor_hora: ({ valor_hora }) => valor_hora?.replace(/^(\d\d:\d\d):00$/, '$1') ?? '',
  opcao_id: chosenOptionTexts,
  opcao_ids: chosenOptionTexts,
};

/** In the form's order. What the server names beside the ids helps only where the form has lost the options. */
function chosenOptionTexts(answer: ReadAnswer, question: FormQuestion): string[] {
  const ids = chosenOptionIds(question, answer);
  for (const options of [question.options, answer.opcoes ?? []]) {
    const chosen = options.filter((option) => allIdsOf(option).some((id) => ids.includes(id)));
    const names = chosen.map(({ descricao }) => descricao).filter(Boolean);
    if (names.length > 0) return names;
  }
  return ids.length > 1 ? [`${ids.length} opções selecionadas`] : ids.map(() => 'Opção selecionada');
}

const yesNoName = (question: FormQuestion, answer: boolean) =>
  findYesNoOption(question, answer)?.descricao ?? (answer ? 'Sim' : 'Não');

/**
 * An option with its points, where the question counts them. One without any is worth `missingPoints`; null for those who
 * tell only points that somebody has set.
 */
export function optionLabel(
  question: Pick<FormQuestion, 'pontua'>,
  { descricao, pontuacao }: Pick<FormOption, 'descricao' | 'pontuacao'>,
  missingPoints: 0 | null = 0,
): string {
  const points = pontuacao ?? missingPoints;
  return question.pontua && points !== null ? `${descricao} (${formatPoints(points)})` : descricao;
}

export function yesNoLabel(question: FormQuestion, answer: boolean, missingPoints?: 0 | null): string {
  const option = findYesNoOption(question, answer);
  return option ? optionLabel(question, option, missingPoints) : yesNoName(question, answer);
}

/** "3,6 / 5"; there are no parts of stars. */
export function ratingText(question: NotaConfig, value: number): string {
  const { mode, max } = notaInputRules(question);
  return `${formatNumberPtBr(mode === 'ESTRELAS' ? Math.round(value) : value)} / ${formatNumberPtBr(max)}`;
}
