/*
 * Lays out an answer's media in two lines: the heading with the compare button, then the
 * thumbnails. Signature and photos open through `onPreviewMedia`, whereas files are drawn as
 * attachment cards that get no preview callback from here.
 */
import CompareIcon from '@mui/icons-material/Compare';
import { Box, Button, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { AttachmentCard } from '../../core/media/AttachmentCard';
import { EvidenceThumbnail } from '../../core/media/EvidenceThumbnail';
import { SignatureThumbnail } from '../../core/media/SignatureThumbnail';
import type { PreviewMedia } from '../evidence/evidenceGroups';
import type { QuestionReport } from './reportContent';

interface QuestionEvidenceProps
  extends Pick<QuestionReport, 'question' | 'photos'>,
    Partial<Pick<QuestionReport, 'signature' | 'files'>> {
  /** Shown above the thumbnails, such as the number of photos. */
  heading?: ReactNode;
  /**
   * Called with the list to browse, the index to start at and a title: the third photo passes all
   * photos and index 2, while a signature is a list of its own with index 0.
   */
  onPreviewMedia: PreviewMedia;
  /** Opens the photos beside the question's reference illustration. */
  onCompare?: () => void;
  /**
   * Leaving it undefined selects the longer default text.
   */
  compareText?: string;
}

/** Thumbnails of an answer's photos, signature and files. */
export function QuestionEvidence(props: QuestionEvidenceProps) {
  const { question, photos, signature, files = [], heading, onPreviewMedia } = props;
  const { onCompare, compareText = 'Comparar com ilustração' } = props;
  // Without media the heading and the compare button are left out too. Rendering nothing also lets
  // the parent's `:empty` rule in `CompactQuestion` hide its area when there are no observations
  // either.
  if (photos.length === 0 && !signature && files.length === 0) return null;
  return (
    <Box>
      <Stack
        direction="row"
        useFlexGap
        spacing={0.5}
        sx={{ flexWrap: 'wrap', alignItems: 'center', '&:not(:empty)': { mb: 0.5 } }}
      >
        {heading}
        {onCompare && (
          <Button size="small" startIcon={<CompareIcon />} onClick={onCompare}>
            {compareText}
          </Button>
        )}
      </Stack>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }}>
        {signature && (
          <SignatureThumbnail
            item={signature}
            onPreview={() => onPreviewMedia([signature], 0, `${question.titulo} - assinatura`)}
          />
        )}
        {photos.map((photo, index) => (
          <EvidenceThumbnail
            key={photo.id}
            item={photo}
            onPreview={() => onPreviewMedia(photos, index, `${question.titulo} - evidência`)}
          />
        ))}
        {files.map((file) => (
          <AttachmentCard key={file.id} item={file} compact />
        ))}
      </Stack>
    </Box>
  );
}
