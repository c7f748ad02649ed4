import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Box, Button, Stack, Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';
import type { ExecutionRecord, MediaItem } from '../../../../form/records/executionRecords';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { phrase } from '../../../../text/words/agreement';
import { APP_BAR_HEIGHT } from '../../../core/layout/frameSizes';
import { AttachmentCard } from '../../../core/media/AttachmentCard';
import { EvidenceLightbox } from '../../../core/media/lightbox/EvidenceLightbox';
import type { LightboxPreview } from '../../../core/media/lightbox/lightboxPreview';
import { downloadMedia } from '../../../core/media/mediaDownloads';
import { useAuth } from '../../../core/session/authContext';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { generalAttachments, type ReportContent, roundOf } from '../../answers/reportContent';
import { MediaFailure } from '../../evidence/MediaFailure';
import { TargetRegistrationPanel } from '../../TargetRegistrationPanel';
import { ReviewAnswerList } from './answers/ReviewAnswerList';
import { DecisionPanel } from './decision/DecisionPanel';
import { useReviewNotes } from './notes/useReviewNotes';
import { ReviewHistory } from './ReviewHistory';
import { ReviewRounds } from './ReviewRounds';
import { ReviewSummary } from './ReviewSummary';
import { reviewRights } from './reviewRights';

interface ReviewScreenProps {
  review: ReviewRecord;
  execution: ExecutionRecord;
  media: UseQueryResult<MediaItem[]>;
  content: ReportContent;
  words: PortalWords;
  onLeave: () => void;
}

export function ReviewScreen({ review, execution, media, content, words, onLeave }: ReviewScreenProps) {
  const rights = reviewRights(review, useAuth());
  const { notes, requestExit, exitDialog } = useReviewNotes(review);
  const [preview, setPreview] = useState<LightboxPreview<MediaItem> | null>(null);
  const attachments = generalAttachments(media.data ?? []);
  const round = roundOf(review);
  const hasScore =
    execution.mostrar_pontuacao !== false && execution.resumo_pontuacao?.tem_pontuacao === true;
  const about = [
    `ID ${formatExecutionNumber(review.numero_execucao ?? execution.numero_execucao)}`,
    review.formulario_nome || execution.formulario_nome,
    review.alvo_nome || execution.local_nome,
  ];

  return (
    <Stack spacing={2} useFlexGap>
      <div>
        <Button startIcon={<ArrowBackIcon />} onClick={() => requestExit(onLeave)} sx={{ mb: 1 }}>
          Voltar para {words.reviews}
        </Button>
        <Typography component="h1" variant="h4" sx={{ fontWeight: 800, overflowWrap: 'anywhere' }}>
          {words.Review} {phrase('da', words.execution)}
        </Typography>
        <Typography color="textSecondary">{about.filter(Boolean).join(' · ')}</Typography>
      </div>
      <DecisionPanel {...{ review, rights, notes, words }} />
      <ReviewSummary review={review} execution={execution} showScore={hasScore} />
      <TargetRegistrationPanel target={execution} targetSingular={words.Target} />
      {attachments.length > 0 && (
        <section data-testid="review-execution-general-attachments">
          <Typography component="h2" variant="h6">
            Anexos {phrase('da', words.Execution)}
          </Typography>
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', mt: 1 }}>
            {attachments.map((item) => (
              <AttachmentCard key={item.id} item={item} compact />
            ))}
          </Stack>
        </section>
      )}
      <Box
        data-testid="finalized-review-layout"
        sx={{
          display: 'grid',
          gridTemplateColumns: { xs: 'minmax(0, 1fr)', lg: 'minmax(0, 1fr) 300px' },
          alignItems: 'start',
          gap: 3,
        }}
      >
        <section>
          <Typography component="h2" variant="h6" sx={{ mb: 1 }}>
            Respostas e Avaliação
          </Typography>
          <MediaFailure query={media} />
          <ReviewAnswerList
            {...{ content, notes, round }}
            isEditable={rights.decides}
            showScore={hasScore}
            emptyMessage={`A estrutura ${phrase('desta', words.execution)} não possui seções ativas.`}
            onPreviewMedia={(items, index, title) => setPreview({ items, index, title })}
          />
        </section>
        <Stack spacing={3} useFlexGap sx={IN_VIEW}>
          <ReviewRounds rounds={review.rodadas} />
          <ReviewHistory review={review} />
        </Stack>
      </Box>
      <EvidenceLightbox
        preview={preview}
        onClose={() => setPreview(null)}
        onNavigate={(index) => setPreview((open) => open && { ...open, index })}
        onDownload={downloadMedia}
      />
      {exitDialog}
    </Stack>
  );
}

/** On large screens what has happened so far stays beside the answers. */
const IN_VIEW = {
  position: { lg: 'sticky' },
  top: `calc(${APP_BAR_HEIGHT.sm} + 16px)`,
  maxHeight: { lg: `calc(100dvh - ${APP_BAR_HEIGHT.sm} - 32px)` },
  overflowY: { lg: 'auto' },
};
