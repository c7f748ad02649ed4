import { useEffect, useState } from 'react';
import { EVIDENCE_EVENT } from '../../../../../offline/evidence/evidenceEvents';
import { EvidenceStore } from '../../../../../offline/evidence/evidenceStore';
import { useBlobObjectUrl } from '../../../../core/media/useBlobObjectUrl';

/** Returns the thumbnail URL of a photo in the upload queue, once it exists. Passing no key releases the memory. */
export function useQueuedPhotoPreview(key: string | undefined): string | undefined {
  const [preview, setPreview] = useState<{ key: string; blob: Blob }>();
  useEffect(() => {
    if (!key) return;
    const stop = () => window.removeEventListener(EVIDENCE_EVENT, read);
    let isOver = false;
    const read = async () => {
      // a failed read is repeated at the next change of the queue
      const blob = await EvidenceStore.preview(key).catch(() => undefined);
      if (isOver || !blob) return;
      stop();
      setPreview((known) => (known?.key === key ? known : { key, blob }));
    };
    window.addEventListener(EVIDENCE_EVENT, read);
    void read();
    return () => {
      isOver = true;
      stop();
      setPreview(undefined);
    };
  }, [key]);
  return useBlobObjectUrl(preview && preview.key === key ? preview.blob : undefined);
}
