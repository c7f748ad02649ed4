/** Searches, filters and counts the questions of an execution. */
import { formatRating } from '../../../form/answerTexts';
import { answerKindOf } from '../../../form/questionTypes';
import type { FormSection } from '../../../form/records/formRecords';
import { createTextSearch } from '../../../text/textSearch';
import { formatQuestionAnswer, isAnswered } from './answeredQuestions';
import type { QuestionReport, ReportContent } from './reportContent';

interface AnswerFilter {
  label: string;
  passes: (report: QuestionReport) => boolean;
}

export type AnswerFilterKey = 'all' | 'scored' | 'with_photos' | 'with_observations' | 'unanswered';

/** In the order in which the user sees them. */
export const ANSWER_FILTERS: Readonly<Record<AnswerFilterKey, AnswerFilter>> = {
  all: { label: 'Todas', passes: () => true },
  scored: {
    label: 'Pontuadas',
    // Either condition is enough: a question that carries no points in the form still passes if
    // its answer has a grade, even a grade of 0.
    passes: ({ question, answer }) => question.pontua || answer?.nota_obtida != null,
  },
  with_photos: { label: 'Com fotografias', passes: ({ photos }) => photos.length > 0 },
  with_observations: {
    label: 'Com observações',
    // An executor's observation made only of spaces does not count, while one reviewer observation
    // is enough, whatever its text.
    passes: ({ answer, observations }) => Boolean(answer?.observacao?.trim()) || observations.length > 0,
  },
  unanswered: { label: 'Não respondidas', passes: (report) => !isAnswered(report) },
};

/** Counts the questions that pass a filter, whatever the search text is. */
export function countMatchingQuestions(
  { sections, getQuestionReport }: ReportContent,
  filter: AnswerFilterKey,
): number {
  const { passes } = ANSWER_FILTERS[filter];
  const questions = sections.flatMap((section) => section.questions);
  return questions.filter((question) => passes(getQuestionReport(question))).length;
}

/**
 * Returns the sections with only their matching questions. A search that matches a section's name finds all of its
 * questions.
 */
export function filterQuestions(
  { sections, getQuestionReport }: ReportContent,
  filter: AnswerFilterKey,
  search: string,
): FormSection[] {
  const { passes } = ANSWER_FILTERS[filter];
  // Both searches are prepared once from the search text and then applied to many sections and
  // questions.
  const matchesQuestion = questionSearch(search);
  const matchesSectionName = sectionSearch(search);
  // Returning an empty array from `flatMap` removes a section from the result.
  return sections.flatMap((section) => {
    const isSectionFound = matchesSectionName(section);
    const questions = section.questions.filter((question) => {
      const report = getQuestionReport(question);
      // A match on the section's name replaces only the text search, not the filter: with
      // "unanswered" chosen and a matching section of five questions, two of them unanswered,
      // those two remain.
      return passes(report) && (isSectionFound || matchesQuestion(report));
    });
    // When nothing was removed the same object is returned, so its identity survives for anything
    // that compares by reference. A section that has no questions at all is kept here as well, as
    // 0 equals 0.
    if (questions.length === section.questions.length) return section;
    // The shortened section is a copy, so the report's own sections stay whole for the next filter
    // or count.
    return questions.length > 0 ? { ...section, questions } : [];
  });
}

const sectionSearch = createTextSearch(({ nome }: FormSection) => [nome]);

const questionSearch = createTextSearch((report: QuestionReport) => [
  report.question.titulo,
  report.question.descricao,
  ...listSearchableTexts(report),
  ...report.observations.map(({ observacao }) => observacao),
]);

/**
 * Collects what the user can read in an answer, including the signature chip's wording and the
 * file names, so that searching for a visible text finds its question. Parts that don't apply
 * leave false or empty values, which the final filter removes.
 */
function listSearchableTexts(report: QuestionReport): unknown[] {
  const { question, answer, signature, files } = report;
  // Tested against null so that a rating of 0 can be found. The `?? 0` below never takes effect,
  // since this condition already excludes null.
  const isRating = answerKindOf(question) === 'rating' && answer?.valor_numero != null;
  return [
    ...formatQuestionAnswer(report),
    isRating && formatRating(question, answer.valor_numero ?? 0),
    answer?.observacao,
    signature && 'Assinatura coletada',
    ...files.map(({ nome_arquivo }) => nome_arquivo),
  ].filter(Boolean);
}
