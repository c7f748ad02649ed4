import { useIsFetching } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { executionQueryKeys } from '../../../core/executions/executionQueries';
import { SignaturePad } from '../../../core/signature/SignaturePad';
import { useQueuedPhotoPreview } from '../../media/useQueuedPhotoPreview';
import { useRunnerState } from '../../screen/runnerContext';
import type { RunnerQuestionCardProps } from '../cardProps';
import { questionAnchorId } from '../questionAnchor';

export function SignatureAnswer(props: RunnerQuestionCardProps) {
  const { executionId, question, signatureMedia, disabled, onSaveSignature, onClearSignature } = props;
  const strokes = useRef(0);
  const [refusals, setRefusals] = useState(0);
  const { id: mediaId, _local_custody: isHere, _local_preview_url: localUrl } = signatureMedia ?? {};
  // one that still waits to be sent has its picture in the queue
  const isQueued = isHere && localUrl === undefined;
  const queuedUrl = useQueuedPhotoPreview(isQueued ? mediaId : undefined);
  const stored = isHere ? { isKept: true, imageUrl: localUrl ?? queuedUrl } : { mediaId };
  // until device and server have said what they keep, a stroke could take the place of somebody's signature
  const isDeviceRead = useRunnerState(({ isMediaRead }) => isMediaRead);
  const isServerAsked =
    useIsFetching({
      queryKey: executionQueryKeys.media(executionId),
      predicate: ({ state }) => state.data === undefined,
    }) > 0;

  function save(image: File) {
    strokes.current += 1;
    onSaveSignature(question, image);
  }

  async function clear() {
    const before = strokes.current;
    // the pressed button goes with the signature, and would take the focus along
    document.getElementById(questionAnchorId(question.id))?.focus({ preventScroll: true });
    const isCleared = await onClearSignature(question);
    // a new pad shows what is still stored, unless somebody has signed anew meanwhile
    if (!isCleared && strokes.current === before) setRefusals((count) => count + 1);
  }

  return (
    <SignaturePad
      key={refusals}
      {...stored}
      disabled={disabled}
      isLoading={!isDeviceRead || isServerAsked}
      onSave={save}
      onClear={clear}
    />
  );
}
