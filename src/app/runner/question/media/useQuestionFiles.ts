import { useContext, useState } from 'react';
import { mediaSaveErrorText } from '../../../../form/fileChecks';
import type { DraftFile } from '../../../../form/filling/answerDraft';
import { draftFilesOf } from '../../../../form/filling/draftContent';
import { newDraftFileId } from '../../media/draftFiles';
import { isErrorCode } from '../../saving/failureSentence';
import type { RunnerQuestionCardProps } from '../cardProps';
import { addedFilesText } from '../questionTexts';
import { MediaActivityContext } from './mediaActivity';

const STILL_SENDING = 'O envio está em andamento. Aguarde um momento antes de remover.';

/** The file is being stored on this device, which takes a moment. One that is being sent has a key, and can be removed. */
export const isBeingKept = ({ status, localKey }: Pick<DraftFile, 'status' | 'localKey'>) =>
  status === 'uploading' && !localKey;

/** Why a file could not be kept or sent; undefined where only a code tells it. */
export function failureReason(kind: DraftFile['kind'], errorMessage = ''): string | undefined {
  const isSentence = errorMessage !== '' && !isErrorCode(errorMessage);
  return mediaSaveErrorText(errorMessage, kind) ?? (isSentence ? errorMessage : undefined);
}

/** The photos of a question, or its files: those that are saved, those on their way, and how they come and go. */
export function useQuestionFiles(props: RunnerQuestionCardProps, kind: DraftFile['kind']) {
  const { question, isTrial = false, draft, onAddDraftFiles, onUploadFiles } = props;
  const [warning, setWarning] = useState('');
  /** The id of what somebody wants to remove, until they have said that they mean it. */
  const [asked, setAsked] = useState<string | null>(null);
  const { reading, isRemoving } = useContext(MediaActivityContext);
  const saved = kind === 'FOTO' ? props.photos : props.files;
  const picked = draftFilesOf(draft, kind);
  const captures = (kind === 'FOTO' && props.recoveredPendingMedia) || [];
  const addedCount = picked.length + captures.length;

  /** Looks for the file only now: it may have been saved while the question was open. */
  function remove(id: string | null) {
    setAsked(null);
    setWarning('');
    const item = saved.find((file) => file.id === id || file.client_upload_id === id);
    const file = picked.find((each) => each.id === id);
    const capture = captures.find((each) => each.id === id);
    if (item) props.onRemoveMedia(question, item);
    else if (file && isBeingKept(file)) setWarning(STILL_SENDING);
    else if (file) props.onRemoveDraftFile(question, file);
    else if (capture) props.onRemovePendingMedia(question, capture);
  }

  return {
    kind,
    reading,
    saved,
    picked,
    captures,
    isTrial,
    addedCount,
    addedText: addedFilesText(question, { kind, count: addedCount, isTrial }),
    count: saved.length + addedCount,
    warning,
    add({ accepted, message }: { accepted: readonly File[]; message: string }) {
      setWarning(message);
      if (accepted.length === 0) return;
      const files = accepted.map((file): DraftFile => ({ id: newDraftFileId(), kind, file }));
      onAddDraftFiles(question, files);
      onUploadFiles(question, files);
    },
    removal: {
      isRunning: isRemoving,
      isAsked: asked !== null,
      ask: setAsked,
      cancel: () => setAsked(null),
      confirm: () => remove(asked),
    },
  };
}

export type QuestionFiles = ReturnType<typeof useQuestionFiles>;
