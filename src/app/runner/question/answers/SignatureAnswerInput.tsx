import { Typography } from '@mui/material';
import { useContext, useRef, useState } from 'react';
import { useBlobObjectUrl } from '../../../core/media/useBlobObjectUrl';
import { SignaturePad } from '../../../core/signature/SignaturePad';
import type { RunnerQuestionCardProps } from '../cardProps';
import { MediaLoadingContext } from '../media/mediaLoadingContext';
import { useQueuedPhotoPreview } from '../media/photos/useQueuedPhotoPreview';

export function SignatureAnswerInput(props: RunnerQuestionCardProps) {
  const { question, signatureMedia, unsavedSignature, disabled, onSaveSignature, onClearSignature } = props;
  const saveCount = useRef(0);
  const [failedRemovals, setFailedRemovals] = useState(0);
  const { id: mediaId, _local_custody: isHere, _local_preview_url: localUrl } = signatureMedia ?? {};
  // the picture of a signature that isn't sent yet is in the upload queue
  const isQueued = isHere && localUrl === undefined;
  const queuedUrl = useQueuedPhotoPreview(isQueued ? mediaId : undefined);
  const stored = isHere ? { isKept: true, imageUrl: localUrl ?? queuedUrl } : { mediaId };
  // a signature that was recovered when the form was reopened; the pad itself shows new ones
  const unsavedUrl = useBlobObjectUrl(unsavedSignature);
  const { reading } = useContext(MediaLoadingContext);
  const isUnknown = reading === 'failed' && !signatureMedia && !unsavedSignature;

  function save(image: File) {
    saveCount.current += 1;
    onSaveSignature(question, image);
  }

  async function clear() {
    const before = saveCount.current;
    const isCleared = await onClearSignature(question);
    // if the removal failed, a new pad shows the stored signature, unless the worker has signed anew
    if (!isCleared && saveCount.current === before) setFailedRemovals((count) => count + 1);
  }

  return (
    <>
      <SignaturePad
        key={failedRemovals}
        {...(unsavedSignature ? { isKept: true, imageUrl: unsavedUrl } : stored)}
        disabled={disabled}
        isLoading={reading === 'running'}
        onSave={save}
        onClear={clear}
      />
      {isUnknown && (
        <Typography variant="body2" color="textSecondary">
          Não foi possível carregar a assinatura já salva.
        </Typography>
      )}
    </>
  );
}
