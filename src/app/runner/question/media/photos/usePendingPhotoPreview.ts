import { useEffect, useState } from 'react';
import { buildEvidencePreview } from '../../../../../offline/evidence/evidencePreview';
import { useBlobObjectUrl } from '../../../../core/media/useBlobObjectUrl';

/** URL of a thumbnail for a photo that isn't in the upload queue yet. Original photos could fill a phone's memory. */
export function usePendingPhotoPreview(photo: File | undefined): string | undefined {
  const [reduced, setReduced] = useState<{ photo: File; copy: Blob }>();
  useEffect(() => {
    if (!photo) return;
    let isOver = false;
    buildEvidencePreview(photo).then(
      (copy) => {
        if (!isOver) setReduced({ photo, copy });
      },
      () => {
        // without a thumbnail, the tile shows an icon
      },
    );
    return () => {
      isOver = true;
      setReduced(undefined);
    };
  }, [photo]);
  return useBlobObjectUrl(reduced && reduced.photo === photo ? reduced.copy : undefined);
}
