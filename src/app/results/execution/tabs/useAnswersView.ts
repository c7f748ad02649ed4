import { useDeferredValue, useMemo, useState } from 'react';
import { type AnswerFilterKey, filterAnswers } from '../../answers/answerFilters';
import type { ReportContent } from '../../answers/reportContent';
import { type AnswersViewMode, readAnswersViewMode, writeAnswersViewMode } from './answersViewMode';

type OpenSections = Readonly<Record<string, boolean>>;

/** What somebody looks for among the answers. It outlives a look at another tab. */
export function useAnswersView(content: ReportContent) {
  const [mode, setMode] = useState(readAnswersViewMode);
  const [filter, setFilter] = useState<AnswerFilterKey>('all');
  const [search, setSearch] = useState('');
  // letters come first, the list follows
  const searched = useDeferredValue(search.trim());
  const sections = useMemo(() => filterAnswers(content, filter, searched), [content, filter, searched]);

  // each search begins with all that it finds in view, and leaves what was folded before as it was
  const view = `${filter} ${searched}`;
  const [foldings, setFoldings] = useState<Readonly<Record<string, OpenSections>>>({});
  const expanded = foldings[view] ?? {};
  const fold = (changed: OpenSections) => setFoldings({ ...foldings, [view]: { ...expanded, ...changed } });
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
    toggle: (id: string, isOpen: boolean) => fold({ [id]: isOpen }),
    isAllExpanded,
    toggleAll: () => fold(Object.fromEntries(sections.map(({ id }) => [id, !isAllExpanded]))),
  };
}

export type AnswersView = ReturnType<typeof useAnswersView>;
