import { useEffect, useState } from 'react';
import {
  buildEvidencePreview,
  isCoarsePointerOrNarrowScreen,
} from '../../../../offline/evidence/evidencePreview';
import { useBlobObjectUrl } from '../../../core/media/useBlobObjectUrl';

/** The address of a photo that only this page has. A phone gets a small copy: some originals fill its memory. */
export function usePendingPhotoPreview(photo: File | undefined): string | undefined {
  const [reduced, setReduced] = useState<{ photo: File; copy: Blob }>();
  const isReduced = isCoarsePointerOrNarrowScreen();
  useEffect(() => {
    if (!photo || !isReduced) return;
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
  }, [photo, isReduced]);
  const copy = reduced && reduced.photo === photo ? reduced.copy : undefined;
  return useBlobObjectUrl(isReduced ? copy : photo);
}
