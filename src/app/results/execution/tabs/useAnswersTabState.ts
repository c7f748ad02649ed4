import { useCallback, useDeferredValue, useMemo, useState } from 'react';
import { type AnswerFilterKey, filterQuestions } from '../../answers/answerFilters';
import type { ReportContent } from '../../answers/reportContent';
import { type AnswersViewMode, readAnswersViewMode, writeAnswersViewMode } from './answersViewMode';

/** Whether each section is open, by id; a missing id means open. */
type OpenSections = Readonly<Record<string, boolean>>;

const openOrCloseAllSections = (sections: ReportContent['sections'], isOpen: boolean): OpenSections =>
  Object.fromEntries(sections.map(({ id }) => [id, isOpen]));

/** State of the answers tab: layout, filter, search and open sections. */
export function useAnswersTabState(content: ReportContent) {
  const [mode, setMode] = useState(readAnswersViewMode);
  const [filter, setFilter] = useState<AnswerFilterKey>('all');
  const [search, setSearch] = useState('');
  // deferred, so that typing doesn't wait for the list
  const searched = useDeferredValue(search.trim());
  const sections = useMemo(() => {
    const found = filterQuestions(content, filter, searched);
    const isUnchanged =
      found.length === content.sections.length &&
      found.every((section, index) => section === content.sections[index]);
    // if nothing was filtered out, the same array spares the memoised list a rerender
    return isUnchanged ? content.sections : found;
  }, [content, filter, searched]);

  const isFiltered = filter !== 'all' || searched !== '';
  const [expanded, setExpanded] = useState<OpenSections>({});
  const isAllExpanded = sections.every(({ id }) => expanded[id] !== false);
  const toggleSection = useCallback(
    (id: string, isOpen: boolean) => setExpanded((known) => ({ ...known, [id]: isOpen })),
    [],
  );
  // a new filter or search opens all sections that it finds
  const view = `${filter} ${searched}`;
  const [openedView, setOpenedView] = useState(view);
  if (view !== openedView) {
    setOpenedView(view);
    if (isFiltered && !isAllExpanded) setExpanded({ ...expanded, ...openOrCloseAllSections(sections, true) });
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
    toggleSection,
    isAllExpanded,
    /** Also opens or closes the sections that the filter hides. */
    toggleAll: () => setExpanded(openOrCloseAllSections(content.sections, !isAllExpanded)),
  };
}

export type AnswersView = ReturnType<typeof useAnswersTabState>;
