/**
 * Calculates the points that answers earn, as a preview until the phone has sent the execution. The server's own
 * summary is final.
 */
import { CodedError } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';
import { chosenOptionIds, findAnswer, isOptionChosen, type StoredAnswer } from '../answers';
import { activeQuestionOptions, activeSectionsAndQuestions, canonicalId } from '../formItems';
import { answerKindOf, answerValueFieldOf } from '../questionTypes';
import type { ScoreSummary } from '../records/executionRecords';
import type { FormOption, FormQuestion, FormSection } from '../records/formRecords';
import { evaluateRulesForAnswers } from '../rules/evaluation';
import { roundDecimalHalfUp } from './decimals';
import { isNotaValueValid, notaInputRules } from './ratings';

/** Frozen, as all executions without a score share it. */
export const NO_SCORE: ScoreSummary = Object.freeze({
  tem_pontuacao: false,
  pontuacao_obtida: null,
  pontuacao_maxima_possivel: null,
  nota_normalizada_10: null,
});

const pointsOfOption = ({ pontuacao }: FormOption) => pontuacao ?? 0;
/** Weight of a question or section: 1 unless it is positive. */
export const weightOrDefault = (weight: number) => (weight > 0 ? weight : 1);

const sum = (points: number[]) => points.reduce((total, each) => total + each, 0);

/** Rounds without `roundDecimalHalfUp`, as sums of weighted points are inexact binary fractions anyway. */
const roundWeightedTotal = (total: number) => Number(total.toFixed(2)) + 0;

/** Returns null if the answer isn't scored, which differs from 0 points. */
export function answerScorePoints(question: FormQuestion, answer: StoredAnswer): number | null {
  if (!question.pontua) return null;
  if (answerKindOf(question) === 'rating') {
    const value = answer.valor_numero;
    return value != null && isNotaValueValid(question, value) ? roundDecimalHalfUp(value, 2) : null;
  }
  const chosen = chosenOptionIds(question, answer);
  if (chosen.length === 0) return null;
  const points = activeQuestionOptions(question)
    .filter((option) => isOptionChosen(option, chosen))
    .map(pointsOfOption);
  return roundDecimalHalfUp(sum(points), 2);
}

/** Highest number of points that an answer can earn, without weights. */
export function questionMaxPoints(question: FormQuestion): number {
  if (answerKindOf(question) === 'rating') return notaInputRules(question).max;
  const gains = activeQuestionOptions(question)
    .map(pointsOfOption)
    .filter((points) => points > 0);
  return answerValueFieldOf(question) === 'opcao_ids' ? sum(gains) : Math.max(0, ...gains);
}

export function computeScoreSummary(
  { secoes }: { secoes: readonly FormSection[] },
  answers: readonly StoredAnswer[],
): ScoreSummary {
  const givenAnswers = answers.filter((answer) => !answer.deleted_at);
  const answerIndex = new Map(givenAnswers.map((answer) => [answer.pergunta_id, answer]));
  const { applicableQuestionIds } = evaluateRulesForAnswers({ secoes }, answerIndex);

  let obtained = 0;
  let maximum = 0;
  for (const section of activeSectionsAndQuestions(secoes)) {
    for (const question of section.questions) {
      if (!question.pontua || !applicableQuestionIds.has(canonicalId(question))) continue;
      const questionWeight = weightOrDefault(question.pergunta_peso ?? question.peso);
      const sectionWeight = weightOrDefault(section.peso);
      const answer = findAnswer(question, answerIndex);
      const points = answer ? answerScorePoints(question, answer) : null;
      // keep the order of the factors: the last binary digit can decide whether a total is rounded up or down
      obtained += (points ?? 0) * questionWeight * sectionWeight;
      maximum += questionMaxPoints(question) * questionWeight * sectionWeight;
    }
  }
  if (maximum <= 0) return NO_SCORE;
  const total = roundWeightedTotal(obtained);
  return {
    tem_pontuacao: true,
    pontuacao_obtida: total,
    pontuacao_maxima_possivel: roundWeightedTotal(maximum),
    nota_normalizada_10: roundWeightedTotal(Math.min(10, Math.max(0, (total / maximum) * 10))),
  };
}

/** Validates the server's summary before the phone stores it. */
export function assertScoreSummaryReceipt(value: unknown): asserts value is ScoreSummary {
  if (!isRecord(value) || !isScoreSummary(value)) {
    throw new CodedError('OFFLINE_SCORE_RECEIPT_INVALID', 'Resumo de pontuacao invalido.');
  }
}

const isFiniteNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value);

function isScoreSummary(value: Record<string, unknown>): boolean {
  const { tem_pontuacao, pontuacao_obtida, pontuacao_maxima_possivel, nota_normalizada_10, ...others } =
    value;
  if (Object.keys(others).length > 0) return false;
  if (tem_pontuacao === false) {
    return [pontuacao_obtida, pontuacao_maxima_possivel, nota_normalizada_10].every(
      (number) => number === null,
    );
  }
  return (
    tem_pontuacao === true &&
    isFiniteNumber(pontuacao_obtida) &&
    isFiniteNumber(pontuacao_maxima_possivel) &&
    pontuacao_maxima_possivel >= 0 &&
    isFiniteNumber(nota_normalizada_10) &&
    nota_normalizada_10 >= 0 &&
    nota_normalizada_10 <= 10
  );
}
