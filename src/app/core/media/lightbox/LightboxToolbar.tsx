/*
 * Draws the controls above the image and the title that names the dialog. It keeps no zoom of its
 * own: the buttons call `LightboxGestures`, and the result returns through `view`, which sets the
 * percentage and disables buttons at the limits. Downloading and closing are left to the parent's
 * callbacks.
 */
import CloseIcon from '@mui/icons-material/Close';
import FitScreenIcon from '@mui/icons-material/FitScreen';
import ZoomInIcon from '@mui/icons-material/ZoomIn';
import ZoomOutIcon from '@mui/icons-material/ZoomOut';
import { Box, Typography } from '@mui/material';
import { ActionButton } from '../../widgets/ActionButton';
import { DownloadButton } from '../DownloadButton';
import { type LightboxGestures, type LightboxView, MAX_ZOOM, MIN_ZOOM, ZOOM_STEP } from './lightboxGestures';
import { type LightboxPreview, lightboxTitle } from './lightboxPreview';

/**
 * `EvidenceLightbox` refers to this id in `aria-labelledby`. The element with the id also contains
 * the counter, so that is part of the dialog's name.
 */
export const LIGHTBOX_TITLE_ID = 'evidence-lightbox-title';

interface LightboxToolbarProps {
  preview: LightboxPreview;
  view: LightboxView;
  gestures: LightboxGestures;
  /**
   * Leave it out to hide the button. The button is keyed by the image's index, so the next image
   * doesn't inherit a busy one.
   */
  onDownload?: () => unknown;
  onClose: () => void;
}

/** Title of the image, with buttons to zoom, download and close. */
export function LightboxToolbar({ preview, view, gestures, onDownload, onClose }: LightboxToolbarProps) {
  // One step of 0.5 turns "100%" into "150%". The buttons pass no anchor, so `zoomBy` keeps the
  // pan while zooming in.
  const { zoom } = view;
  const count = preview.items.length;
  return (
    <Box
      sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'end', gap: 0.5, p: 1 }}
    >
      <Box
        id={LIGHTBOX_TITLE_ID}
        sx={{ display: 'flex', gap: 1, flex: { xs: '1 1 100%', sm: '1 1 160px' }, minWidth: 0, px: 1 }}
      >
        <Typography component="h2" noWrap sx={{ fontWeight: 600 }}>
          {lightboxTitle(preview)}
        </Typography>
        {count > 1 && (
          <Typography component="span" noWrap sx={{ flexShrink: 0 }}>
            {preview.index + 1} / {count}
          </Typography>
        )}
      </Box>
      <ActionButton
        color="inherit"
        label="Reduzir zoom"
        disabled={zoom <= MIN_ZOOM}
        onClick={() => gestures.zoomBy(-ZOOM_STEP)}
      >
        <ZoomOutIcon />
      </ActionButton>
      <Typography component="span" aria-live="polite" sx={{ minWidth: 48, textAlign: 'center' }}>
        {Math.round(zoom * 100)}%
      </Typography>
      <ActionButton
        color="inherit"
        label="Ampliar zoom"
        disabled={zoom >= MAX_ZOOM}
        onClick={() => gestures.zoomBy(ZOOM_STEP)}
      >
        <ZoomInIcon />
      </ActionButton>
      <ActionButton
        color="inherit"
        label="Ajustar à tela"
        disabled={zoom === MIN_ZOOM}
        onClick={() => gestures.resetZoom()}
      >
        <FitScreenIcon />
      </ActionButton>
      {onDownload && (
        <DownloadButton key={preview.index} color="inherit" label="Baixar arquivo" onDownload={onDownload} />
      )}
      <ActionButton color="inherit" label="Fechar visualização" tooltip="Fechar" onClick={onClose}>
        <CloseIcon />
      </ActionButton>
    </Box>
  );
}
