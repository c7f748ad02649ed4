/*
 * Holds the state of the full-size viewer and of the side-by-side comparison, and returns the
 * functions that set it along with the elements that show it. The two states are independent:
 * opening a photo from the comparison sets the preview and leaves the comparison as it is. Nothing
 * appears unless the caller renders `dialogs`.
 */
import { useMemo, useState } from 'react';
import { EvidenceLightbox } from '../../core/media/lightbox/EvidenceLightbox';
import type { LightboxPreview } from '../../core/media/lightbox/lightboxPreview';
import { downloadMedia } from '../../core/media/mediaDownloads';
import { EvidenceComparisonDialog } from './EvidenceComparisonDialog';
import type { EvidenceComparisonTarget, PreviewIllustration, PreviewMedia } from './evidenceGroups';

/**
 * Returns `open`, the functions that open the photo viewer and the comparison, and `dialogs` for the screen to render.
 */
export function useEvidenceDialogs(executionId: string) {
  // Items, index and title are replaced together on opening, while navigation changes only the
  // index. Navigating when this is null leaves it null, so a closed viewer isn't reopened.
  const [preview, setPreview] = useState<LightboxPreview | null>(null);
  const [comparison, setComparison] = useState<EvidenceComparisonTarget | null>(null);
  // State setters keep their identity, so the empty dependency list is enough and `open` stays the
  // same object across renders.
  const open = useMemo(() => {
    const onPreviewMedia: PreviewMedia = (items, index, title) => setPreview({ items, index, title });
    const onPreviewIllustration: PreviewIllustration = (_questionId, title, shownUrl) =>
      setPreview({
        items: [{ _shownUrl: shownUrl }],
        index: 0,
        title: `${title} - ilustração de referência (snapshot)`,
      });
    return { onPreviewMedia, onPreviewIllustration, onCompareEvidence: setComparison };
  }, []);

  return {
    open,
    dialogs: (
      <>
        <EvidenceComparisonDialog
          executionId={executionId}
          target={comparison}
          onClose={() => setComparison(null)}
          onPreviewPhoto={open.onPreviewMedia}
          onPreviewIllustration={open.onPreviewIllustration}
          onDownloadPhoto={downloadMedia}
        />
        <EvidenceLightbox
          preview={preview}
          onClose={() => setPreview(null)}
          onNavigate={(index) => setPreview((shown) => shown && { ...shown, index })}
          onDownload={downloadMedia}
          // illustrations have no id: they belong to the form and can't be downloaded
          canDownload={preview?.items[preview.index]?.id !== undefined}
        />
      </>
    ),
  };
}
