import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { type AnswerFilterKey, filterAnswers } from '../../answers/answerFilters';
import type { ReportContent } from '../../answers/reportContent';
import { type AnswersViewMode, readAnswersViewMode, writeAnswersViewMode } from './answersViewMode';

type OpenSections = Readonly<Record<string, boolean>>;

const ALL_OPEN: OpenSections = {};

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

  // each search begins with all that it finds in view, and leaves what was folded before as it was
  const view = `${filter} ${searched}`;
  const [foldings, setFoldings] = useState<Readonly<Record<string, OpenSections>>>({});
  const expanded = foldings[view] ?? ALL_OPEN;
  const shownView = useRef(view);
  useEffect(() => {
    shownView.current = view;
  }, [view]);
  const fold = useCallback((changed: OpenSections) => {
    const { current } = shownView;
    setFoldings((known) => ({ ...known, [current]: { ...known[current], ...changed } }));
  }, []);
  const toggle = useCallback((id: string, isOpen: boolean) => fold({ [id]: isOpen }), [fold]);
  const isAllExpanded = sections.every(({ id }) => expanded[id] !== false);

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
    isFiltered: filter !== 'all' || searched !== '',
    clear() {
      setFilter('all');
      setSearch('');
    },
    sections,
    expanded,
    toggle,
    isAllExpanded,
    toggleAll: () => fold(Object.fromEntries(sections.map(({ id }) => [id, !isAllExpanded]))),
  };
}

export type AnswersView = ReturnType<typeof useAnswersView>;
