/*
 * Opens a dialog with the reference illustration on one side and one collected photo on the other.
 * The caller controls it through `target`: a value opens it, null closes it, and closing is only
 * requested through `onClose`. The content is keyed by question, so another question starts with
 * its own photo index. Enlarging and downloading are handed to the caller's callbacks, and an
 * action without its callback isn't drawn.
 */
import CloseIcon from '@mui/icons-material/Close';
import ZoomInIcon from '@mui/icons-material/ZoomIn';
import {
  Box,
  Button,
  ButtonBase,
  Chip,
  CircularProgress,
  DialogContent,
  Stack,
  Typography,
} from '@mui/material';
import { type ReactNode, useState } from 'react';
import type { MediaItem } from '../../../form/records/executionRecords';
import { ComparisonFrame } from '../../core/illustrations/ComparisonFrame';
import { QuestionIllustration } from '../../core/illustrations/QuestionIllustration';
import { useQuestionIllustration } from '../../core/illustrations/useQuestionIllustration';
import { useIsPhoneWidth } from '../../core/layout/useIsPhoneWidth';
import { DownloadButton } from '../../core/media/DownloadButton';
import { FittedImage } from '../../core/media/FittedImage';
import { PreviousNextButton } from '../../core/media/lightbox/LightboxSteps';
import { neighbourImageIndex } from '../../core/media/lightbox/lightboxPreview';
import { mediaDownloadPath } from '../../core/media/mediaDownloads';
import { useProtectedImage } from '../../core/media/useProtectedImage';
import { ActionButton } from '../../core/widgets/ActionButton';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import type { EvidenceComparisonTarget, PreviewIllustration, PreviewMedia } from './evidenceGroups';

interface EvidenceComparisonDialogProps {
  executionId: string;
  /** What the dialog compares; null closes it. */
  target: EvidenceComparisonTarget | null;
  /**
   * Must lead the caller to set `target` to null, as the dialog doesn't close itself.
   */
  onClose: () => void;
  /**
   * Also makes the collected photo itself clickable; without it the picture is disabled as a
   * button.
   */
  onPreviewPhoto?: PreviewMedia;
  onPreviewIllustration?: PreviewIllustration;
  onDownloadPhoto?: (photo: MediaItem) => unknown;
  /**
   * Counts as true when left out, but the download button also needs `onDownloadPhoto`.
   */
  canDownload?: boolean;
}

/**
 * Ties the dialog's accessible name to the heading inside `ComparisonContent`, so both must use
 * the same id.
 */
const TITLE_ID = 'evidence-comparison-title';

/** Shows a question's reference illustration beside the photos that the worker took. */
export function EvidenceComparisonDialog(props: EvidenceComparisonDialogProps) {
  const { target, onClose } = props;
  const isPhone = useIsPhoneWidth();
  // keeps the content visible while the dialog fades out
  const [shown, setShown] = useState(target);
  // Setting state while rendering makes React render again at once, before it draws the old
  // target. The comparison with `shown` ends that after one extra pass. A null `target` is
  // skipped, which leaves the last content in place.
  if (target && target !== shown) setShown(target);
  return (
    <BaseDialog
      open={target !== null}
      onClose={onClose}
      aria-labelledby={TITLE_ID}
      data-testid="evidence-comparison-dialog"
      fullWidth
      maxWidth="lg"
      fullScreen={isPhone}
    >
      {shown && <ComparisonContent key={shown.questionId} {...props} target={shown} />}
    </BaseDialog>
  );
}

/**
 * Receives `target` a second time as a non-null value, because during the fade-out the original
 * prop is already null.
 */
function ComparisonContent(props: EvidenceComparisonDialogProps & { target: EvidenceComparisonTarget }) {
  const { executionId, target, onClose, onPreviewIllustration } = props;
  const { questionId, questionTitle, questionIndexLabel } = target;
  // `QuestionIllustration` gets the same ids and path, but the button in the header needs the
  // image's URL too. It is offered only when the decision is an image.
  const { decision } = useQuestionIllustration(executionId, questionId, target.illustrationPath);
  // Adds the question's id and title to the URL. The button and the picture's own zoom share this
  // callback, so both open the same preview.
  const enlarge =
    onPreviewIllustration && ((url: string) => onPreviewIllustration(questionId, questionTitle, url));
  return (
    <>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'start', px: { xs: 2, sm: 3 }, pt: 2 }}>
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography id={TITLE_ID} component="h2" variant="h6">
            Comparação: Referência vs. Evidência coletada
          </Typography>
          <Typography color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
            {[questionIndexLabel, questionTitle].filter(Boolean).join(' · ')}
          </Typography>
        </Box>
        <ActionButton label="Fechar comparação" tooltip="Fechar" onClick={onClose}>
          <CloseIcon />
        </ActionButton>
      </Stack>
      <DialogContent
        data-testid="evidence-comparison-grid"
        sx={{
          display: 'grid',
          gap: 2,
          gridTemplateColumns: { sm: '1fr 1fr' },
          // aligns both pictures, even if one heading takes more lines
          alignItems: 'end',
          px: { xs: 2, sm: 3 },
        }}
      >
        <ComparisonSide
          title="Ilustração de referência"
          note="Referência histórica"
          actions={
            decision.kind === 'image' && enlarge && <EnlargeButton onClick={() => enlarge(decision.url)} />
          }
        >
          <QuestionIllustration
            variant="comparison"
            {...{ executionId, questionId, questionTitle }}
            illustrationPath={target.illustrationPath}
            onZoom={enlarge}
          />
        </ComparisonSide>
        <CollectedPhoto {...props} />
      </DialogContent>
    </>
  );
}

/**
 * Holds the index of the visible photo; the picture, the note and the actions follow from it. At
 * index 1 of 3 photos the note reads "2 de 3". The download button is keyed by photo, so its state
 * doesn't carry over to the next one.
 */
function CollectedPhoto(props: EvidenceComparisonDialogProps & { target: EvidenceComparisonTarget }) {
  const { target, onPreviewPhoto, onDownloadPhoto, canDownload = true } = props;
  const { photos, questionTitle } = target;
  // The initial index is read only on mount. The key on `ComparisonContent` forces a new mount for
  // another question, so an index isn't carried into a different list of photos.
  const [index, setIndex] = useState(target.initialPhotoIndex);
  // Undefined if the list is empty or the index lies outside it; then the actions are left out.
  const photo = photos[index];
  // Hooks must run on every render, so this one is called even without a photo, and `enabled`
  // switches it off instead.
  const { imageUrl, isLoading } = useProtectedImage(mediaDownloadPath(photo?.id ?? ''), {
    enabled: photo !== undefined,
  });
  // The arrows are also drawn on the first and last photo, so `neighbourImageIndex` decides what a
  // step past either end does.
  const step = (by: 1 | -1) => setIndex(neighbourImageIndex({ items: photos, index }, by));
  // Passes the whole list with the current index, so the preview knows which photo was on screen
  // and what its neighbours are.
  const enlarge = onPreviewPhoto && (() => onPreviewPhoto(photos, index, `${questionTitle} - evidência`));
  return (
    <ComparisonSide
      title="Fotografia coletada"
      note={photos.length > 1 ? `${index + 1} de ${photos.length}` : '1 foto'}
      actions={
        photo && (
          <>
            {enlarge && <EnlargeButton onClick={enlarge} />}
            {canDownload && onDownloadPhoto && (
              <DownloadButton
                key={photo.id}
                size="small"
                label="Baixar fotografia coletada"
                tooltip="Baixar foto"
                onDownload={() => onDownloadPhoto(photo)}
              />
            )}
          </>
        )
      }
    >
      <ComparisonFrame>
        {isLoading && <CircularProgress color="inherit" aria-label="Carregando fotografia" />}
        {!isLoading && !imageUrl && 'Fotografia indisponível.'}
        {imageUrl && (
          <ButtonBase disabled={!enlarge} onClick={enlarge} sx={{ width: 1, height: 1, minHeight: 0 }}>
            <FittedImage src={imageUrl} alt={`${questionTitle} - fotografia coletada ${index + 1}`} />
          </ButtonBase>
        )}
        {photos.length > 1 && (
          <>
            <PreviousNextButton side="left" label="Foto anterior" onClick={() => step(-1)} />
            <PreviousNextButton side="right" label="Próxima foto" onClick={() => step(1)} />
          </>
        )}
      </ComparisonFrame>
    </ComparisonSide>
  );
}

const EnlargeButton = ({ onClick }: { onClick: () => void }) => (
  <Button size="small" startIcon={<ZoomInIcon />} onClick={onClick}>
    Ampliar
  </Button>
);

interface ComparisonSideProps {
  title: string;
  note: string;
  actions?: ReactNode;
  children: ReactNode;
}

/**
 * Lays out both halves alike. `title` is also the section's accessible name, and the header's
 * minimum height keeps it from shrinking when there are no actions.
 */
function ComparisonSide({ title, note, actions, children }: ComparisonSideProps) {
  return (
    <Box component="section" aria-label={title} sx={{ minWidth: 0 }}>
      <Stack
        direction="row"
        useFlexGap
        spacing={1}
        sx={{ flexWrap: 'wrap', alignItems: 'center', minHeight: 44 }}
      >
        <Typography component="h3" variant="subtitle2">
          {title}
        </Typography>
        <Chip size="small" variant="outlined" label={note} />
        <Stack direction="row" sx={{ ml: 'auto', alignItems: 'center' }}>
          {actions}
        </Stack>
      </Stack>
      {children}
    </Box>
  );
}
