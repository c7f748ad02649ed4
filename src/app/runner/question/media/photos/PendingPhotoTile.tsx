/*
 * Shows one unsaved photo as a tile, with a spinner while it is being stored and a message with an
 * optional retry once it has failed. The picture comes from the upload queue if the photo has a
 * `localKey`; a failed photo without one may get a thumbnail made from its own file. Both preview
 * hooks receive `undefined` while the tile is out of view, which releases their pictures.
 */
import { Box, Button, CircularProgress, Typography } from '@mui/material';
import { getServerCatalogue } from '../../../../../boot/selectedServer';
import type { DraftFile } from '../../../../../form/filling/answerDraft';
import { useViewportVisibility } from '../../../../core/media/useViewportVisibility';
import { fileFailureText, isFileBeingStored } from '../useQuestionFiles';
import { PhotoTile } from './PhotoTile';
import { usePendingPhotoPreview } from './usePendingPhotoPreview';
import { useQueuedPhotoPreview } from './useQueuedPhotoPreview';

interface PendingPhotoTileProps {
  /**
   * Recovered captures and refused photos are shown here too, and they aren't draft files, hence
   * no `id` or `kind`.
   */
  photo: Omit<DraftFile, 'id' | 'kind'>;
  disabled: boolean;
  onRemove: () => void;
  /** Missing if the photo can never be sent. */
  onRetry?: () => void;
}

/**
 * Used when `fileFailureText` finds no sentence to show, for instance for an unknown error code.
 */
const NOT_KEPT = 'Não foi possível guardar a foto. A captura permanece pendente.';
/**
 * The position matters: an overlay without one would be painted beneath the absolutely positioned
 * picture.
 */
const OVERLAY_STYLE = { position: 'relative', bgcolor: 'rgb(0 0 0 / 0.78)', color: 'common.white' } as const;

/** Photo that isn't saved yet, or couldn't be saved. */
export function PendingPhotoTile({ photo, disabled, onRemove, onRetry }: PendingPhotoTileProps) {
  const { file, localKey, status } = photo;
  const hasFailed = status === 'error';
  const { ref, isVisible } = useViewportVisibility();
  const queuedUrl = useQueuedPhotoPreview(isVisible ? localKey : undefined);
  // Recovered captures carry only name, size and type instead of a real `File`, so there is
  // nothing to build a thumbnail from.
  const isAtHand = isVisible && hasFailed && !localKey && !getServerCatalogue() && file instanceof File;
  const ownUrl = usePendingPhotoPreview(isAtHand ? file : undefined);
  return (
    <PhotoTile
      ref={ref}
      imageUrl={queuedUrl ?? ownUrl}
      alt="Foto pendente"
      removeLabel="Desanexar foto"
      disabled={disabled || isFileBeingStored(photo)}
      isLarge={hasFailed}
      onRemove={onRemove}
    >
      {renderPhotoOverlay(photo, { disabled, onRetry })}
    </PhotoTile>
  );
}

function renderPhotoOverlay(
  { status, errorMessage }: PendingPhotoTileProps['photo'],
  { disabled, onRetry }: Pick<PendingPhotoTileProps, 'disabled' | 'onRetry'>,
) {
  if (status === 'uploading') {
    return (
      <Box sx={{ ...OVERLAY_STYLE, display: 'grid', placeItems: 'center' }}>
        <CircularProgress size={24} color="inherit" aria-label="Guardando foto" />
      </Box>
    );
  }
  // With null instead of an overlay, `PhotoTile` can show its icon as long as there is no picture.
  if (status !== 'error') return null;
  return (
    <Box sx={{ ...OVERLAY_STYLE, p: 1, pt: 4 }}>
      <Typography variant="caption" component="p" role="alert">
        {fileFailureText('FOTO', errorMessage) ?? NOT_KEPT}
      </Typography>
      {onRetry && (
        <Button size="small" color="inherit" disabled={disabled} onClick={onRetry}>
          Tentar novamente
        </Button>
      )}
    </Box>
  );
}
