import { useCallback, useDeferredValue, useMemo, useState } from 'react';
import { type AnswerFilterKey, filterAnswers } from '../../answers/answerFilters';
import type { ReportContent } from '../../answers/reportContent';
import { type AnswersViewMode, readAnswersViewMode, writeAnswersViewMode } from './answersViewMode';

/** By section; open unless it says false. */
type OpenSections = Readonly<Record<string, boolean>>;

const allSet = (sections: ReportContent['sections'], isOpen: boolean): OpenSections =>
  Object.fromEntries(sections.map(({ id }) => [id, isOpen]));

/** What somebody looks for among the answers. */
export function useAnswersView(content: ReportContent) {
  const [mode, setMode] = useState(readAnswersViewMode);
  const [filter, setFilter] = useState<AnswerFilterKey>('all');
  const [search, setSearch] = useState('');
  // letters come first, the list follows
  const searched = useDeferredValue(search.trim());
  const sections = useMemo(() => {
    const found = filterAnswers(content, filter, searched);
    const isWhole =
      found.length === content.sections.length &&
      found.every((section, place) => section === content.sections[place]);
    // the first letters mostly leave all as it was: the same list is not drawn again
    return isWhole ? content.sections : found;
  }, [content, filter, searched]);

  const isFiltered = filter !== 'all' || searched !== '';
  const [expanded, setExpanded] = useState<OpenSections>({});
  const isAllExpanded = sections.every(({ id }) => expanded[id] !== false);
  const toggle = useCallback(
    (id: string, isOpen: boolean) => setExpanded((known) => ({ ...known, [id]: isOpen })),
    [],
  );
  // each search begins with all that it finds in view
  const view = `${filter} ${searched}`;
  const [openedView, setOpenedView] = useState(view);
  if (view !== openedView) {
    setOpenedView(view);
    if (isFiltered && !isAllExpanded) setExpanded({ ...expanded, ...allSet(sections, true) });
  }

  return {
    mode,
    chooseMode(chosen: AnswersViewMode) {
      setMode(chosen);
      writeAnswersViewMode(chosen);
    },
    filter,
    setFilter,
    search,
    setSearch,
    isFiltered,
    clear() {
      setFilter('all');
      setSearch('');
    },
    sections,
    expanded,
    toggle,
    isAllExpanded,
    /** Also those that the search leaves out. */
    toggleAll: () => setExpanded(allSet(content.sections, !isAllExpanded)),
  };
}

export type AnswersView = ReturnType<typeof useAnswersView>;
