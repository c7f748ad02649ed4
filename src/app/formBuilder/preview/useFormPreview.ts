/*
 * Turns the reducer into a live preview. Each event gives a new state, from which the visible form
 * is worked out again on every render, so the two can't drift apart. Components change the state
 * through `dispatch` or through the card handlers, which wrap it. The active sections are returned
 * as well, because the score estimate needs questions that the rules have hidden.
 */
import { useMemo, useReducer } from 'react';
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { FormSection } from '../../../form/records/formRecords';
import type { CardHandlers } from '../../runner/screen/page/useQuestionCardHandlers';
import { clampPageIndex, getVisibleForm, pageIndexAfterAnswer } from '../../runner/state/visibleForm';
import {
  INITIAL_PREVIEW_STATE,
  type PreviewEvent,
  type PreviewState,
  previewReducer,
} from './previewReducer';

/** Holds the answers of a form preview, and applies the form's rules to them. */
export function useFormPreview(allSections: readonly FormSection[]) {
  const sections = useMemo(() => activeSectionsAndQuestions(allSections), [allSections]);
  // Wraps the plain reducer because the page after an answer depends on the sections, which the
  // state doesn't hold.
  const reducePreview = (before: PreviewState, event: PreviewEvent): PreviewState => {
    const after = previewReducer(before, event);
    if (event.type !== 'entered') return after;
    // An answer can add or remove pages, so the index is worked out from the state before it and
    // the drafts after it. Other events keep the index that the reducer gave them.
    return { ...after, pageIndex: pageIndexAfterAnswer({ ...before, sections }, after.drafts) };
  };
  const [state, dispatch] = useReducer(reducePreview, INITIAL_PREVIEW_STATE);
  const filling = getVisibleForm({ sections, drafts: state.drafts });
  // The empty list is sound because React keeps `dispatch` the same between renders.
  const handlers = useMemo(() => createQuestionCardHandlers(dispatch), []);
  const pageIndex = clampPageIndex(filling, state.pageIndex);
  return { state, dispatch, sections, filling, pageIndex, handlers };
}

/** Created only once, so that memoised question cards don't re-render. */
function createQuestionCardHandlers(dispatch: (event: PreviewEvent) => void): CardHandlers {
  const doNothing = () => {};
  return {
    onChange: (question, changes) => dispatch({ type: 'entered', question, changes: () => changes }),
    // Stores the draft unchanged, which is how a suggested answer gets accepted.
    onSaveField: (question) => dispatch({ type: 'entered', question, changes: () => ({}) }),
    onAddDraftFiles: (question, added) =>
      dispatch({ type: 'entered', question, changes: ({ files }) => ({ files: [...files, ...added] }) }),
    onRemoveDraftFile: (question, removed) =>
      dispatch({
        type: 'entered',
        question,
        changes: ({ files }) => ({ files: files.filter(({ id }) => id !== removed.id) }),
      }),
    onSaveSignature: (question, image) => dispatch({ type: 'signed', question, image }),
    // Nothing has to be awaited: the signature is removed by the event, and the promise yields
    // true.
    onClearSignature: async (question) => {
      dispatch({ type: 'signed', question, image: null });
      return true;
    },
    // the preview has no files that were sent or that wait to be sent
    onUploadFiles: doNothing,
    onRetryFile: doNothing,
    onRetryPendingMedia: doNothing,
    onRemovePendingMedia: doNothing,
    onRemoveMedia: doNothing,
  };
}
