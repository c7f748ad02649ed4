/*
 * Connects the loading state of a submitted round with its answer list and owns the media
 * lightbox. SubmittedAnswers renders two independent parts: unsaved notes without a visible
 * question, then the answers, a loader or an error. Both read the same `submitted` object, so the
 * first part leaves out the notes whose questions are in the content that the second part shows.
 * Clicking media in the list sets `preview`, which drives the lightbox.
 */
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
import { MediaLoadFailure } from '../../../evidence/MediaLoadFailure';
import type { SubmittedExecution } from '../useReview';
import { OrphanedNoteField } from './OrphanedNoteField';
import { ReviewAnswerList, type ReviewAnswerListProps } from './ReviewAnswerList';

/**
 * AnswersOrLoader supplies the two omitted props itself.
 */
interface SubmittedAnswersProps extends Omit<ReviewAnswerListProps, 'content' | 'onPreviewMedia'> {
  submitted: SubmittedExecution;
}

/** Shows the answers of the review's current round. */
export function SubmittedAnswers(props: SubmittedAnswersProps) {
  return (
    <>
      <NotesOnMissingQuestions {...props} />
      <AnswersOrLoader {...props} />
    </>
  );
}

/** Shows unsaved notes on questions that the current round lacks or hasn't loaded yet. */
function NotesOnMissingQuestions({ submitted, notes }: SubmittedAnswersProps) {
  const { structure, content } = submitted;
  // React compares snapshots by identity, so readOrphanedNotes has to return the same array until
  // the notes change; a new array on each call would cause endless renders.
  const orphans = useSyncExternalStore(notes.subscribe, notes.readOrphanedNotes);
  if (orphans.length === 0) return null;
  const questionsIn = (sections: readonly FormSection[] = []) =>
    sections.flatMap((section) => section.questions);
  // Empty until `content` arrives, so that no orphan is hidden before. With orphans on q1 and q2
  // and content that holds only q1, just q2 remains.
  const shown = new Set(questionsIn(content?.sections).map(({ id }) => id));
  // Taken from the structure, which can have data while `content` is still missing. A question
  // unknown there gets an undefined title.
  const titles = new Map(questionsIn(structure.data?.sections).map(({ id, titulo }) => [id, titulo]));
  return orphans
    .filter(({ questionId }) => !shown.has(questionId))
    .map((orphan) => (
      <Box key={`${orphan.questionId} ${orphan.round}`} sx={{ mb: 1.5 }}>
        <OrphanedNoteField {...{ notes, orphan }} questionTitle={titles.get(orphan.questionId)} />
      </Box>
    ));
}

function AnswersOrLoader({ submitted, ...list }: SubmittedAnswersProps) {
  const { structure, media, content } = submitted;
  // Null means closed. Navigation replaces only the index of an open preview, such as 0 by 1, and
  // leaves null as it is, so it can't reopen a closed lightbox.
  const [preview, setPreview] = useState<LightboxPreview<MediaItem> | null>(null);
  const cycle = reviewCycleLabel(list.round, true);
  // As long as there is content, an error of the structure query doesn't replace the answers.
  if (!content) {
    if (!structure.isError) return <CenteredLoader message={`Carregando as respostas do ${cycle}...`} />;
    const text = `Não foi possível carregar as respostas do ${cycle}. ${errorText(structure.error)}`;
    return <QueryFailure query={structure} text={text} />;
  }
  return (
    <>
      <MediaLoadFailure query={media} />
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
