import { useEffect, useState } from 'react';
import { buildEvidencePreview } from '../../../../../offline/evidence/evidencePreview';
import { useBlobObjectUrl } from '../../../../core/media/useBlobObjectUrl';

/** The address of a small copy of a photo that only this page has: some originals fill a phone's memory. */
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
        // the tile keeps its icon
      },
    );
    return () => {
      isOver = true;
      setReduced(undefined);
    };
  }, [photo]);
  return useBlobObjectUrl(reduced && reduced.photo === photo ? reduced.copy : undefined);
}
