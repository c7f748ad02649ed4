/** Whether a question is answered, its answer as text, and its score. */
import { answerHasContent } from '../../../form/answers';
import { formatAnswerValues } from '../../../form/answerTexts';
import { answerKindOf, isMediaQuestion, isMediaType } from '../../../form/questionTypes';
import type { MediaType } from '../../../form/records/uploadRecords';
import { questionMaxPoints } from '../../../form/scores/scoring';
import { memoiseByObject } from '../../../text/data/memoiseByObject';
import { formatNumberPtBr } from '../../../text/numbers';
import type { QuestionReport } from './reportContent';

/** Returns one text for each chosen option, in the form's order, or a single text for other answers. */
export function formatQuestionAnswer({ question, answer }: QuestionReport): string[] {
  if (!answer) return [];
  if (answerKindOf(question) !== null) return formatAnswerValues(question, answer);
  // unknown question type: the answer can't be shown, only that there is one
  return answerHasContent({ ...question, permite_observacao: false }, answer) ? ['Respondida'] : [];
}

/** Text for an answer without a visible value: its media may be restricted or still loading. */
export function describeHiddenAnswer({ question, isMediaLoading }: QuestionReport): string {
  const type = question.tipo_pergunta_codigo;
  if (!isMediaType(type)) return '—';
  const isUnavailable = !isMediaLoading && type !== 'FOTO';
  return `${RECORDED_MEDIA_TEXTS[type]}${isUnavailable ? ' (mídia restrita ou indisponível)' : ''}`;
}

const RECORDED_MEDIA_TEXTS: Record<MediaType, string> = {
  FOTO: 'Fotografia registrada',
  ASSINATURA: 'Assinatura registrada',
  ARQUIVO: 'Arquivo registrado',
};

/**
 * A question for photos or files counts as answered unless it certainly has none, as they may be restricted or not
 * uploaded yet.
 */
export const isAnswered = memoiseByObject((report: QuestionReport): boolean => {
  const { question, answer, photos, signature, files, hasNoMedia } = report;
  if (!answer) return false;
  const hasMedia = photos.length > 0 || signature !== undefined || files.length > 0;
  return hasMedia || (isMediaQuestion(question) && !hasNoMedia) || formatQuestionAnswer(report).length > 0;
});

export interface QuestionScore {
  obtained: number | null;
  /** Null if the question has no score. */
  possible: number | null;
}

export function getQuestionScore({ question, answer }: QuestionReport): QuestionScore {
  const possible = question.pontua ? questionMaxPoints(question) : 0;
  return { obtained: answer?.nota_obtida ?? null, possible: possible > 0 ? possible : null };
}

/** For example "7,5 / 10"; empty if the question has no score. */
export function formatScore({ obtained, possible }: QuestionScore): string {
  const points = [obtained ?? (possible === null ? null : 0), possible];
  return points
    .filter((value) => value !== null)
    .map((value) => formatNumberPtBr(value, 2))
    .join(' / ');
}
