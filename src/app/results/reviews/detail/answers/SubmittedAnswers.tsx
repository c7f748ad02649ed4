import { Box } from '@mui/material';
import { useState, useSyncExternalStore } from 'react';
import { errorText } from '../../../../../client/errors';
import type { MediaItem } from '../../../../../form/records/executionRecords';
import type { FormSection } from '../../../../../form/records/formRecords';
import { reviewCycleLabel } from '../../../../../text/words/reviewCycles';
import { EvidenceLightbox } from '../../../../core/media/lightbox/EvidenceLightbox';
import type { LightboxPreview } from '../../../../core/media/lightbox/lightboxPreview';
import { downloadMedia } from '../../../../core/media/mediaDownloads';
import { CenteredLoader } from '../../../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../../../core/widgets/loading/QueryFailure';
import { MediaFailure } from '../../../evidence/MediaFailure';
import type { SubmittedWork } from '../useReview';
import { LeftoverNoteField } from './LeftoverNoteField';
import { ReviewAnswerList, type ReviewAnswerListProps } from './ReviewAnswerList';

interface SubmittedAnswersProps extends Omit<ReviewAnswerListProps, 'content' | 'onPreviewMedia'> {
  submitted: SubmittedWork;
}

/** Shows the answers of the review's current round. */
export function SubmittedAnswers(props: SubmittedAnswersProps) {
  return (
    <>
      <NotesWithoutPlace {...props} />
      <Answers {...props} />
    </>
  );
}

/** Shows unsaved notes on questions that the current round lacks or hasn't loaded yet. */
function NotesWithoutPlace({ submitted, notes }: SubmittedAnswersProps) {
  const { structure, content } = submitted;
  const leftovers = useSyncExternalStore(notes.subscribe, notes.readLeftovers);
  if (leftovers.length === 0) return null;
  const questionsIn = (sections: readonly FormSection[] = []) =>
    sections.flatMap((section) => section.questions);
  const shown = new Set(questionsIn(content?.sections).map(({ id }) => id));
  const titles = new Map(questionsIn(structure.data?.sections).map(({ id, titulo }) => [id, titulo]));
  return leftovers
    .filter(({ questionId }) => !shown.has(questionId))
    .map((leftover) => (
      <Box key={`${leftover.questionId} ${leftover.round}`} sx={{ mb: 1.5 }}>
        <LeftoverNoteField {...{ notes, leftover }} questionTitle={titles.get(leftover.questionId)} />
      </Box>
    ));
}

function Answers({ submitted, ...list }: SubmittedAnswersProps) {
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
