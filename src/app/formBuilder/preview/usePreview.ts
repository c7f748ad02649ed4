import { useMemo, useReducer } from 'react';
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { FormSection } from '../../../form/records/formRecords';
import type { CardHandlers } from '../../runner/screen/page/useCardHandlers';
import { fillingOf, pageAfterAnswer, shownPage } from '../../runner/state/filling';
import { afterPreviewEvent, NOTHING_ENTERED, type PreviewEvent, type PreviewState } from './previewStory';

/** A form that is tried out: what has been entered, and what the rules show of it now. */
export function usePreview(allSections: readonly FormSection[]) {
  const sections = useMemo(() => activeSectionsAndQuestions(allSections), [allSections]);
  const follow = (before: PreviewState, event: PreviewEvent): PreviewState => {
    const after = afterPreviewEvent(before, event);
    if (event.type !== 'entered') return after;
    return { ...after, pageIndex: pageAfterAnswer({ ...before, sections }, after.drafts) };
  };
  const [state, tell] = useReducer(follow, NOTHING_ENTERED);
  const filling = fillingOf({ sections, drafts: state.drafts });
  const handlers = useMemo(() => cardHandlers(tell), []);
  return { state, tell, filling, pageIndex: shownPage(filling, state.pageIndex), handlers };
}

/** The same functions for all cards, as long as the page is open. */
function cardHandlers(tell: (event: PreviewEvent) => void): CardHandlers {
  const nothing = () => {};
  return {
    onChange: (question, changes) => tell({ type: 'entered', question, changes: () => changes }),
    onSaveField: (question) => tell({ type: 'entered', question, changes: () => ({}) }),
    onAddDraftFiles: (question, added) =>
      tell({ type: 'entered', question, changes: ({ files }) => ({ files: [...files, ...added] }) }),
    onRemoveDraftFile: (question, removed) =>
      tell({
        type: 'entered',
        question,
        changes: ({ files }) => ({ files: files.filter(({ id }) => id !== removed.id) }),
      }),
    onSaveSignature: (question, image) => tell({ type: 'signed', question, image }),
    onClearSignature: async (question) => {
      tell({ type: 'signed', question, image: null });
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
