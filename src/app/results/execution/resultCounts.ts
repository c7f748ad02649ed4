/*
 * Counts the questions, the answered ones and the evidence in an execution's report.
 */
import type { MediaItem } from '../../../form/records/executionRecords';
import { isAnswered } from '../answers/answeredQuestions';
import { listExecutionAttachments, type ReportContent } from '../answers/reportContent';

export function countAnswersAndEvidence(content: ReportContent, media: readonly MediaItem[] = []) {
  const reports = content.sections.flatMap(({ questions }) =>
    questions.map((question) => content.getQuestionReport(question)),
  );
  const photos = reports.flatMap((report) => report.photos).length;
  const signatures = reports.filter(({ signature }) => signature).length;
  // Files get no count of their own, only a share in `evidence`: 2 photos, 1 signature, 2 files of
  // questions and 1 attachment from `media` add up to 6.
  const files = reports.flatMap((report) => report.files).length + listExecutionAttachments(media).length;
  return {
    questions: reports.length,
    answered: reports.filter(isAnswered).length,
    photos,
    signatures,
    evidence: photos + signatures + files,
  };
}
