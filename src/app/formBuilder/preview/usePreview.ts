/*
 * Keeps what is entered while trying out a form and derives from it the visible form, the page and
 * the functions for the question cards. Events pass through the shared reducer, and after an entry
 * the page index is set anew from the changed drafts. What the rules show is computed on each
 * render and never stored, so it follows from the drafts alone.
 */
import { useMemo, useReducer } from 'react';
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { FormSection } from '../../../form/records/formRecords';
import type { CardHandlers } from '../../runner/screen/page/useCardHandlers';
import { clampPageIndex, getVisibleForm, pageIndexAfterAnswer } from '../../runner/state/visibleForm';
import { NOTHING_ENTERED, type PreviewEvent, type PreviewState, previewReducer } from './previewReducer';

/** A form that is tried out: what has been entered, and what the rules show of it now. */
export function usePreview(allSections: readonly FormSection[]) {
  // Inactive sections and questions are dropped before any rule is applied; the list is kept until
  // the caller passes another one.
  const sections = useMemo(() => activeSectionsAndQuestions(allSections), [allSections]);
  const follow = (before: PreviewState, event: PreviewEvent): PreviewState => {
    // The reducer runs first because finding the page needs the drafts with the new answer in
    // them.
    const after = previewReducer(before, event);
    if (event.type !== 'entered') return after;
    return { ...after, pageIndex: pageIndexAfterAnswer({ ...before, sections }, after.drafts) };
  };
  const [state, dispatch] = useReducer(follow, NOTHING_ENTERED);
  const filling = getVisibleForm({ sections, drafts: state.drafts });
  const handlers = useMemo(() => cardHandlers(dispatch), []);
  // The stored index is limited on the way out, as the number of pages may have shrunk.
  return { state, dispatch, filling, pageIndex: clampPageIndex(filling, state.pageIndex), handlers };
}

/** The same functions for all cards, as long as the page is open. */
function cardHandlers(dispatch: (event: PreviewEvent) => void): CardHandlers {
  const nothing = () => {};
  return {
    // The given changes are merged over the current draft, so fields that they leave out keep
    // their values.
    onChange: (question, changes) => dispatch({ type: 'entered', question, changes: () => changes }),
    onSaveField: (question) => dispatch({ type: 'entered', question, changes: () => ({}) }),
    // Reads the files from the draft being reduced, so earlier additions aren't lost.
    onAddDraftFiles: (question, added) =>
      dispatch({ type: 'entered', question, changes: ({ files }) => ({ files: [...files, ...added] }) }),
    onRemoveDraftFile: (question, removed) =>
      dispatch({
        type: 'entered',
        question,
        // Matches by id rather than by object, so a copy of the file entry works too.
        changes: ({ files }) => ({ files: files.filter(({ id }) => id !== removed.id) }),
      }),
    onSaveSignature: (question, image) => dispatch({ type: 'signed', question, image }),
    onClearSignature: async (question) => {
      dispatch({ type: 'signed', question, image: null });
      return true;
    },
    // whatever was sent or kept by a phone: here nothing is
    onUploadFiles: nothing,
    onRetryFile: nothing,
    onRetryPendingMedia: nothing,
    onRemovePendingMedia: nothing,
    onRemoveMedia: nothing,
  };
}
