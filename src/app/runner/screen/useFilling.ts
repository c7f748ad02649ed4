import { clampPageIndex, getVisibleForm } from '../state/visibleForm';
import { useRunnerState } from './runnerContext';

/** The visible sections, pages and questions. Changes only when a rule shows or hides something. */
export const useFilling = () => useRunnerState(getVisibleForm);

export function useShownPage() {
  const filling = useFilling();
  const pageIndex = useRunnerState((state) => state.pageIndex);
  const index = clampPageIndex(filling, pageIndex);
  return {
    filling,
    index,
    sections: filling.pages[index] ?? [],
    isLast: index >= filling.pages.length - 1,
  };
}
