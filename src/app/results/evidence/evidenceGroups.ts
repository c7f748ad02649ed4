/** Groups the photos, signatures and files of an execution by question. */
import type { MediaItem } from '../../../form/records/executionRecords';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { QuestionReport, ReportContent } from '../answers/reportContent';

/** Opens the full-size viewer at `items[index]`. */
export type PreviewMedia = (items: MediaItem[], index: number, title: string) => void;

/** `shownUrl` is the image's current `src`, which may be an object URL. */
export type PreviewIllustration = (questionId: string, questionTitle: string, shownUrl: string) => void;

/** A question's reference illustration, and the photos to compare with it. */
export interface EvidenceComparisonTarget {
  questionId: string;
  questionIndexLabel: string;
  questionTitle: string;
  illustrationPath: string;
  photos: MediaItem[];
  initialPhotoIndex: number;
}

export interface EvidenceGroup extends Pick<QuestionReport, 'question' | 'photos' | 'signature' | 'files'> {
  sectionName: string;
  questionIndexLabel: string;
}

/** "2.3": the third question of the second section. */
export const formatQuestionNumber = (section: FormSection, question: FormQuestion) =>
  `${section.ordem}.${question.ordem}`;

export function buildEvidenceGroups(content: ReportContent): EvidenceGroup[] {
  return content.sections.flatMap((section) =>
    section.questions
      .map((question) => ({
        ...content.getQuestionReport(question),
        sectionName: section.nome,
        questionIndexLabel: formatQuestionNumber(section, question),
      }))
      .filter(({ photos, signature, files }) => photos.length > 0 || signature || files.length > 0),
  );
}

/** Returns null if the question has no reference illustration or no photos. */
export function buildPhotoComparison(
  { question, photos }: Pick<QuestionReport, 'question' | 'photos'>,
  label: string,
): EvidenceComparisonTarget | null {
  const illustrationPath = question.imagem_ilustrativa_caminho;
  if (!illustrationPath || photos.length === 0) return null;
  return {
    questionId: question.id,
    questionIndexLabel: label,
    questionTitle: question.titulo,
    illustrationPath,
    photos,
    initialPhotoIndex: 0,
  };
}

/** Returns the photos of all questions in one list for the viewer, each titled with its question. */
export function listGalleryPhotos(groups: readonly EvidenceGroup[]) {
  return groups.flatMap(({ photos, question, questionIndexLabel: label }) =>
    photos.map((photo, photoIndex) => ({
      ...photo,
      _previewTitle: `${label} · ${question.titulo}${photos.length > 1 ? ` (foto ${photoIndex + 1})` : ''}`,
    })),
  );
}
