/*
 * Gives a question its unsaved files of one kind, with functions to add and remove them. The files
 * themselves stay in the draft, which the callbacks change; only the warning is local state.
 */
import { useState } from 'react';
import { errorText } from '../../../../client/errors';
import type { DraftFile } from '../../../../form/filling/answerDraft';
import { draftFilesOf } from '../../../../form/filling/draftContent';
import { removeEvidence } from '../../../../offline/evidence/evidenceQueue';
import { newDraftFileId } from '../../media/draftFiles';
import type { RunnerQuestionCardProps } from '../cardProps';

type FileCallbacks = Pick<
  RunnerQuestionCardProps,
  'question' | 'draft' | 'onAddDraftFiles' | 'onUploadFiles' | 'onRemoveDraftFile'
>;

/** What was picked and isn't saved yet, and what there is to say about the last time somebody picked or removed. */
export function useDraftFiles(
  { question, draft, onAddDraftFiles, onUploadFiles, onRemoveDraftFile }: FileCallbacks,
  kind: DraftFile['kind'],
) {
  const [warning, setWarning] = useState('');
  return {
    picked: draftFilesOf(draft, kind),
    warning,
    add({ accepted, message }: { accepted: readonly File[]; message: string }) {
      // An empty message clears the warning of the previous pick.
      setWarning(message);
      if (accepted.length === 0) return;
      const files = accepted.map((file): DraftFile => ({ id: newDraftFileId(), kind, file }));
      // Both callbacks get the same array, so the upload refers to the ids that were just added to
      // the draft.
      onAddDraftFiles(question, files);
      onUploadFiles(question, files);
    },
    async remove(file: DraftFile) {
      setWarning('');
      // Without a `localKey` the file isn't in the upload queue, and removing it from the draft is
      // enough.
      if (!file.localKey) {
        onRemoveDraftFile(question, file);
        return;
      }
      try {
        await removeEvidence(file.localKey);
      } catch (failure) {
        // A failed removal ends as a warning instead of a rejected promise.
        setWarning(errorText(failure));
      }
    },
  };
}
