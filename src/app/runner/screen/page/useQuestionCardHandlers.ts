/*
 * Turns what a user does on a question card into calls on the runner. Edits and picked files
 * become store dispatches, while saving, uploads, signatures and removals go to the runner's own
 * parts.
 */
import { useMemo } from 'react';
import type { RunnerQuestionCardProps } from '../../question/cardProps';
import { useRunnerContext } from '../runnerContext';

/**
 * Derived from the card's props, so a prop added there with a name starting with `on` joins this
 * type too, and a required one won't compile until it is handled below.
 */
export type CardHandlers = Pick<
  RunnerQuestionCardProps,
  Extract<keyof RunnerQuestionCardProps, `on${string}`>
>;

/** Callbacks of the question cards. They never change while the execution is open, so no card re-renders for them. */
export function useQuestionCardHandlers(): CardHandlers {
  const { runner } = useRunnerContext();
  // The handlers get the question as an argument and take nothing but `runner` from the render, so
  // one set serves all cards.
  return useMemo(() => {
    const { store, saving, media, signatures, phoneMedia, removal, actions } = runner;
    return {
      onChange: (question, changes) =>
        store.dispatch({ type: 'draftEdited', questionId: question.id, changes }),
      // ignores failures, as the runner's state keeps them for the notices
      onSaveField: (question) => void saving.saveAnswer(question.id).catch(() => {}),
      // Only puts the picked files into the state; `onUploadFiles` is what hands files to `media`.
      onAddDraftFiles: (question, files) =>
        store.dispatch({ type: 'filesPicked', questionId: question.id, files }),
      onUploadFiles: (question, files) => void media.saveFiles(question, files),
      onRemoveDraftFile: (question, file) => void media.discardFile(question, file),
      onRetryFile: (question, file) => void media.retryFailedFile(question, file),
      onRetryPendingMedia: () => void phoneMedia.recoverCameraPhotos(),
      onRemovePendingMedia: (_, capture) => void phoneMedia.discardCameraPhoto(capture),
      onSaveSignature: (question, image) => void signatures.saveSignature(question, image),
      onClearSignature: (question) => signatures.clearSignature(question),
      // The removal is passed as a function, so it hasn't started yet when `runMediaRemoval`
      // receives it.
      onRemoveMedia: (question, item) =>
        void actions.runMediaRemoval(() => removal.removeFile(question.id, item)),
    };
  }, [runner]);
}
