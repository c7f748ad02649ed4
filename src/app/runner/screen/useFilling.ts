import { useDeferredValue, useMemo } from 'react';
import { type Filling, fillingOf, shownPage } from '../session/filling';
import { useRunnerState } from './runnerContext';

/** What is shown of the form. It follows what is typed a moment later, so that letters never wait for it. */
export function useFilling(): Filling {
  const sections = useRunnerState((state) => state.sections);
  const drafts = useDeferredValue(useRunnerState((state) => state.drafts));
  return useMemo(() => fillingOf({ sections, drafts }), [sections, drafts]);
}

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
