/** Reports and messages link to single answers of a result, and to what was photographed or signed there. */
import type { MediaItem } from '../../../form/records/executionRecords';
import type { QuestionReport, ReportContent } from '../answers/reportContent';

/** The address names the answer or its question. */
export function findLinkedAnswer(content: ReportContent, wanted: string | null): QuestionReport | null {
  if (!wanted) return null;
  for (const question of content.sections.flatMap((section) => section.questions)) {
    const report = content.reportOn(question);
    if (question.id === wanted || report.answer?.id === wanted) return report;
  }
  return null;
}

/** What the viewer opens on; null where there is nothing to see. */
export function linkedEvidence(
  { question, photos, signature }: QuestionReport,
  wantedType: string | null,
): [items: MediaItem[], index: number, title: string] | null {
  if (signature && (wantedType?.toUpperCase() === 'ASSINATURA' || photos.length === 0)) {
    return [[signature], 0, `${question.titulo} - assinatura`];
  }
  return photos.length > 0 ? [photos, 0, `${question.titulo} - evidência`] : null;
}
