import { useContext, useState } from 'react';
import { mediaSaveErrorText } from '../../../../form/fileChecks';
import type { DraftFile } from '../../../../form/filling/answerDraft';
import { draftFilesOf } from '../../../../form/filling/draftContent';
import { newDraftFileId } from '../../media/draftFiles';
import { isErrorCode } from '../../saving/formatFailure';
import type { RunnerQuestionCardProps } from '../cardProps';
import { unsavedFilesText } from '../questionTexts';
import { MediaLoadingContext } from './mediaLoadingContext';

const STILL_SENDING = 'O envio está em andamento. Aguarde um momento antes de remover.';

/**
 * Whether the file is still being stored on this device, and can't be removed yet. Files with a `localKey` are stored,
 * and can be removed even during their upload.
 */
export const isFileBeingStored = ({ status, localKey }: Pick<DraftFile, 'status' | 'localKey'>) =>
  status === 'uploading' && !localKey;

/** Explains why a file could not be stored or sent; undefined if there is only an error code. */
export function fileFailureText(kind: DraftFile['kind'], errorMessage = ''): string | undefined {
  const isSentence = errorMessage !== '' && !isErrorCode(errorMessage);
  return mediaSaveErrorText(errorMessage, kind) ?? (isSentence ? errorMessage : undefined);
}

/** The saved and pending photos, or files, of a question, and functions to add and remove them. */
export function useQuestionFiles(props: RunnerQuestionCardProps, kind: DraftFile['kind']) {
  const { question, isTrial = false, draft, onAddDraftFiles, onUploadFiles } = props;
  const [warning, setWarning] = useState('');
  /** Id of the file whose removal the user has yet to confirm. */
  const [removalId, setRemovalId] = useState<string | null>(null);
  const { reading, isRemoving } = useContext(MediaLoadingContext);
  const saved = kind === 'FOTO' ? props.photos : props.files;
  const picked = draftFilesOf(draft, kind);
  const captures = (kind === 'FOTO' && props.recoveredPendingMedia) || [];
  const addedCount = picked.length + captures.length;

  /** Looks up the file only after the confirmation, as it may have been saved while the dialog was open. */
  function remove(id: string | null) {
    setRemovalId(null);
    setWarning('');
    const item = saved.find((file) => file.id === id || file.client_upload_id === id);
    const file = picked.find((each) => each.id === id);
    const capture = captures.find((each) => each.id === id);
    if (item) props.onRemoveMedia(question, item);
    else if (file && isFileBeingStored(file)) setWarning(STILL_SENDING);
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
    addedText: unsavedFilesText(question, { kind, count: addedCount, isTrial }),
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
      isAsked: removalId !== null,
      ask: setRemovalId,
      cancel: () => setRemovalId(null),
      confirm: () => remove(removalId),
    },
  };
}

export type QuestionFiles = ReturnType<typeof useQuestionFiles>;
