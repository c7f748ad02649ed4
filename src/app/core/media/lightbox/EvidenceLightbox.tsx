/*
 * Shows one image of a list at a time in a dialog. The caller owns the list and the index: arrows,
 * dots and swipes only report the wanted index through `onNavigate`, and the image changes once a
 * new `preview` arrives. Zoom and pan come from a `LightboxGestures` object, which passes each
 * change to React state for the toolbar and the viewport to draw.
 */
import { Box } from '@mui/material';
import { useEffect, useState } from 'react';
import { useIsPhoneWidth } from '../../layout/useIsPhoneWidth';
import { BaseDialog } from '../../widgets/dialogs/BaseDialog';
import { mediaDownloadPath } from '../mediaDownloads';
import { useProtectedImage } from '../useProtectedImage';
import { PaginationDots, PreviousNextButton } from './LightboxSteps';
import { LIGHTBOX_TITLE_ID, LightboxToolbar } from './LightboxToolbar';
import { LightboxViewport } from './LightboxViewport';
import { LightboxGestures, type SwipeDirection, WHOLE_IMAGE } from './lightboxGestures';
import {
  type LightboxItem,
  type LightboxPreview,
  lightboxTitle,
  neighbourImageIndex,
} from './lightboxPreview';
import { useLightboxKeyboard } from './useLightboxKeyboard';

interface EvidenceLightboxProps<Item extends LightboxItem> {
  /** The images to show. The lightbox is closed while this is null. */
  preview: LightboxPreview<Item> | null;
  onClose: () => void;
  /**
   * Receives the index to show next. Without it, the steps are still visible but do nothing.
   */
  onNavigate?: (index: number) => void;
  /** Must return a promise that settles when the download has ended. */
  onDownload?: (item: Item) => unknown;
  /**
   * Hides the download button if false. Without `onDownload` there is no button either way.
   */
  canDownload?: boolean;
  /** Returns an image's path on the server, if it isn't evidence of an execution. */
  getImageUrl?: (item: Item) => string;
}

/** Dialog that shows photos in full size, with zoom, and buttons for the previous and the next one. */
export function EvidenceLightbox<Item extends LightboxItem>(props: EvidenceLightboxProps<Item>) {
  // An index outside the list keeps the dialog closed too, as with an empty list.
  const { preview, onClose } = props;
  const isPhone = useIsPhoneWidth();
  return (
    <BaseDialog
      open={preview?.items[preview.index] !== undefined}
      onClose={onClose}
      aria-labelledby={LIGHTBOX_TITLE_ID}
      fullWidth
      maxWidth="lg"
      fullScreen={isPhone}
      slotProps={{
        backdrop: { sx: { bgcolor: 'rgb(0 0 0 / 0.85)' } },
        paper: {
          sx: { bgcolor: '#111', color: 'common.white', height: { sm: 'min(92vh, 900px)' }, m: { sm: 2 } },
        },
      }}
    >
      {preview && <LightboxContent {...props} preview={preview} />}
    </BaseDialog>
  );
}

type LightboxContentProps<Item extends LightboxItem> = EvidenceLightboxProps<Item> & {
  preview: LightboxPreview<Item>;
};

/**
 * Unmounts when `preview` becomes null, so the next opening starts with new gestures and no zoom.
 */
function LightboxContent<Item extends LightboxItem>(props: LightboxContentProps<Item>) {
  const { preview, onClose, onNavigate, onDownload, canDownload = true, getImageUrl } = props;
  const { items, index } = preview;
  // Undefined if the index lies outside the list, hence the checks on `item` below.
  const item = items[index];
  const [view, setView] = useState(WHOLE_IMAGE);
  // Created once, because it holds the fingers and the gesture in progress, which must survive the
  // render that each movement causes.
  const [gestures] = useState(() => new LightboxGestures(setView));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each image starts without zoom
  useEffect(() => gestures.resetZoom(), [gestures, item?.id]);

  const hasSteps = items.length > 1;
  const showNeighbour = (swipe: SwipeDirection) => {
    if (hasSteps) onNavigate?.(neighbourImageIndex(preview, swipe === 'next' ? 1 : -1));
  };
  useLightboxKeyboard(gestures, showNeighbour);

  const shownUrl = item?._shownUrl;
  // An item with `_shownUrl` is shown from there without a request. Otherwise `getImageUrl`
  // decides the path, or the item's id if that function is absent. Without URL and id the path is
  // falsy, which disables the request.
  const path = !shownUrl && item?.id && (getImageUrl?.(item) ?? mediaDownloadPath(item.id));
  const { imageUrl = shownUrl, isLoading } = useProtectedImage(path || '', { enabled: !!path });
  return (
    <>
      <LightboxToolbar
        {...{ preview, view, gestures, onClose }}
        onDownload={item && canDownload && onDownload ? () => onDownload(item) : undefined}
      />
      <Box sx={{ position: 'relative', flex: 1, minHeight: 0 }}>
        <LightboxViewport
          {...{ view, gestures, imageUrl, isLoading }}
          alt={lightboxTitle(preview)}
          onSwipe={showNeighbour}
        />
        {hasSteps && (
          <>
            <PreviousNextButton
              side="left"
              label="Evidência anterior"
              onClick={() => showNeighbour('previous')}
            />
            <PreviousNextButton
              side="right"
              label="Próxima evidência"
              onClick={() => showNeighbour('next')}
            />
          </>
        )}
      </Box>
      {hasSteps && (
        <PaginationDots count={items.length} index={index} onChoose={(chosen) => onNavigate?.(chosen)} />
      )}
    </>
  );
}
