/*
 * Combines a photo viewer and a comparison dialog behind one hook, so that a screen can open
 * either from anywhere in its tree. A call to one of the `open` functions fills a state, the
 * matching element in `dialogs` receives it, and closing sets it back to null. The comparison gets
 * the same preview functions as the screen, so both feed a single viewer.
 */
import { useMemo, useState } from 'react';
import { EvidenceLightbox } from '../../core/media/lightbox/EvidenceLightbox';
import type { LightboxPreview } from '../../core/media/lightbox/lightboxPreview';
import { downloadMedia } from '../../core/media/mediaDownloads';
import { EvidenceComparisonDialog } from './EvidenceComparisonDialog';
import type { EvidenceComparisonTarget, PreviewIllustration, PreviewMedia } from './evidenceGroups';

/** `open` is for the lists of answers and the gallery, `dialogs` for the end of their screen. */
export function useEvidenceViewers(executionId: string) {
  // Null means that nothing is being viewed. Stepping to another photo keeps the list and title
  // and swaps the index, but only while a preview is set.
  const [preview, setPreview] = useState<LightboxPreview | null>(null);
  const [comparison, setComparison] = useState<EvidenceComparisonTarget | null>(null);
  // Memoized without dependencies because it uses nothing but state setters, which React keeps
  // stable; children that receive these functions don't see them change.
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
          // a question's picture is part of the form, no evidence to take along
          canDownload={preview?.items[preview.index]?.id !== undefined}
        />
      </>
    ),
  };
}
