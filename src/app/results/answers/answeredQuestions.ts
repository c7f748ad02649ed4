/** What a question's answer amounts to: whether there is one, and the points that it has earned. */
import { answerHasContent } from '../../../form/answers';
import { formatAnswerValues } from '../../../form/answerTexts';
import { answerKindOf, isMediaQuestion, isMediaType } from '../../../form/questionTypes';
import type { MediaType } from '../../../form/records/uploadRecords';
import { questionMaxPoints } from '../../../form/scores/scoring';
import { memoiseByObject } from '../../../text/data/memoiseByObject';
import { formatNumberPtBr } from '../../../text/numbers';
import type { QuestionReport } from './reportContent';

/** The answer's value in words, in the form's order where several options were chosen. */
export function valueTexts({ question, answer }: QuestionReport): string[] {
  if (!answer) return [];
  if (answerKindOf(question) !== null) return formatAnswerValues(question, answer);
  // how a newer server's question is answered is unknown here, but not whether it is
  return answerHasContent({ ...question, permite_observacao: false }, answer) ? ['Respondida'] : [];
}

/** For an answer without a value to show. Its media may not be for this person, or not be here yet. */
export function unseenAnswerText({ question, isMediaLoading }: QuestionReport): string {
  const type = question.tipo_pergunta_codigo;
  if (!isMediaType(type)) return '—';
  const isMissed = !isMediaLoading && type !== 'FOTO';
  return `${GIVEN[type]}${isMissed ? ' (mídia restrita ou indisponível)' : ''}`;
}

const GIVEN: Record<MediaType, string> = {
  FOTO: 'Fotografia registrada',
  ASSINATURA: 'Assinatura registrada',
  ARQUIVO: 'Arquivo registrado',
};

/**
 * Media may be out of sight, for this person or on this phone: their answer tells that there are some, until it is known
 * that there are none.
 */
export const isAnswered = memoiseByObject((report: QuestionReport): boolean => {
  const { question, answer, photos, signature, files, hasNoMedia } = report;
  if (!answer) return false;
  const hasMedia = photos.length > 0 || signature !== undefined || files.length > 0;
  return hasMedia || (isMediaQuestion(question) && !hasNoMedia) || valueTexts(report).length > 0;
});

export interface QuestionScore {
  obtained: number | null;
  /** Null where the question counts for nothing. */
  possible: number | null;
}

export function questionScore({ question, answer }: QuestionReport): QuestionScore {
  const possible = question.pontua ? questionMaxPoints(question) : 0;
  return { obtained: answer?.nota_obtida ?? null, possible: possible > 0 ? possible : null };
}

/** "7,5 / 10"; empty where nothing counts. */
export function scoreText({ obtained, possible }: QuestionScore): string {
  const points = [obtained ?? (possible === null ? null : 0), possible];
  return points
    .filter((value) => value !== null)
    .map((value) => formatNumberPtBr(value, 2))
    .join(' / ');
}
