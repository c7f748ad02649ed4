import { clampPageIndex, getVisibleForm } from '../state/visibleForm';
import { useRunnerState } from './runnerContext';

/** The visible sections, pages and questions. Changes only when a rule shows or hides something. */
export const useVisibleForm = () => useRunnerState(getVisibleForm);

export function useCurrentPage() {
  const filling = useVisibleForm();
  const pageIndex = useRunnerState((state) => state.pageIndex);
  const index = clampPageIndex(filling, pageIndex);
  return {
    filling,
    index,
    sections: filling.pages[index] ?? [],
    isLast: index >= filling.pages.length - 1,
  };
}
