import { fillingOf, shownPage } from '../state/filling';
import { useRunnerState } from './runnerContext';

/** What is shown of the form. It changes only when a rule shows or hides something. */
export const useFilling = () => useRunnerState(fillingOf);

export function useShownPage() {
  const filling = useFilling();
  const pageIndex = useRunnerState((state) => state.pageIndex);
  const index = shownPage(filling, pageIndex);
  return {
    filling,
    index,
    sections: filling.pages[index] ?? [],
    isLast: index >= filling.pages.length - 1,
  };
}
