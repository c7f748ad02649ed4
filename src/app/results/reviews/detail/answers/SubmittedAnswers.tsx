import { useState } from 'react';
import { errorText } from '../../../../../client/errors';
import type { MediaItem } from '../../../../../form/records/executionRecords';
import { reviewCycleLabel } from '../../../../../text/words/reviewCycles';
import { EvidenceLightbox } from '../../../../core/media/lightbox/EvidenceLightbox';
import type { LightboxPreview } from '../../../../core/media/lightbox/lightboxPreview';
import { downloadMedia } from '../../../../core/media/mediaDownloads';
import { CenteredLoader } from '../../../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../../../core/widgets/loading/QueryFailure';
import { MediaFailure } from '../../../evidence/MediaFailure';
import type { SubmittedWork } from '../useReview';
import { ReviewAnswerList, type ReviewAnswerListProps } from './ReviewAnswerList';

interface SubmittedAnswersProps extends Omit<ReviewAnswerListProps, 'content' | 'onPreviewMedia'> {
  submitted: SubmittedWork;
}

/** The answers of the present round, and of no other. */
export function SubmittedAnswers({ submitted, ...list }: SubmittedAnswersProps) {
  const { structure, media, content } = submitted;
  const [preview, setPreview] = useState<LightboxPreview<MediaItem> | null>(null);
  const cycle = reviewCycleLabel(list.round, true);
  if (!content) {
    if (!structure.isError) return <CenteredLoader message={`Carregando as respostas do ${cycle}...`} />;
    const text = `Não foi possível carregar as respostas do ${cycle}. ${errorText(structure.error)}`;
    return <QueryFailure query={structure} text={text} />;
  }
  return (
    <>
      <MediaFailure query={media} />
      <ReviewAnswerList
        {...list}
        content={content}
        onPreviewMedia={(items, index, title) => setPreview({ items, index, title })}
      />
      <EvidenceLightbox
        preview={preview}
        onClose={() => setPreview(null)}
        onNavigate={(index) => setPreview((open) => open && { ...open, index })}
        onDownload={downloadMedia}
      />
    </>
  );
}
