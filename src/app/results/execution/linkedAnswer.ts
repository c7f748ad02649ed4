/** Finds the answer, photos or signature that a link in a report or message leads to. */
import type { MediaItem } from '../../../form/records/executionRecords';
import type { QuestionReport, ReportContent } from '../answers/reportContent';

/** `wanted` is the id of the answer or of its question. */
export function findLinkedAnswer(content: ReportContent, wanted: string | null): QuestionReport | null {
  if (!wanted) return null;
  for (const question of content.sections.flatMap((section) => section.questions)) {
    const report = content.getQuestionReport(question);
    if (question.id === wanted || report.answer?.id === wanted) return report;
  }
  return null;
}

/** Returns what the viewer opens; null if the answer has no photos or signature. */
export function findLinkedEvidence(
  { question, photos, signature }: QuestionReport,
  wantedType: string | null,
): [items: MediaItem[], index: number, title: string] | null {
  if (signature && (wantedType?.toUpperCase() === 'ASSINATURA' || photos.length === 0)) {
    return [[signature], 0, `${question.titulo} - assinatura`];
  }
  return photos.length > 0 ? [photos, 0, `${question.titulo} - evidência`] : null;
}
