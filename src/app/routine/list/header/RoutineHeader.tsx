/*
 * Assembles the header of the routine page in a phone or a desktop layout, together with the
 * filter drawer that both use. Tab, view, sorting, scope and filters come from `pageState`, and
 * changes to them go back through `urlState`, so the controls follow the URL state. The buttons
 * are built once and then placed into whichever layout applies. Local state covers just whether
 * the drawer is open. On phones the drawer also takes in sorting and scope, for which the desktop
 * header has controls of its own.
 */
import { Box } from '@mui/material';
import { useMemo, useState } from 'react';
import { countActiveExecutionFilters } from '../../../../form/executionLists/executionFilters';
import type { ListedExecution } from '../../../../form/records/executionRecords';
import { PhoneFiltersButton } from '../../../core/grid/filters/PhoneFiltersButton';
import { ScreenReaderTitle } from '../../../core/widgets/ScreenReaderTitle';
import { RoutineFilterDrawer } from '../filters/RoutineFilterDrawer';
import { pickFiltersForTab } from '../filters/tabFilters';
import type { PageState } from '../PageState';
import { DesktopRoutineHeader } from './DesktopRoutineHeader';
import { ListMapToggle } from './ListMapToggle';
import { PhoneRoutineHeader } from './PhoneRoutineHeader';
import { DesktopFiltersButton, NewExecutionButton, RefreshButton } from './RoutineButtons';
import { getScopeLabels, SelectField } from './SelectField';
import { getSortLabels, SortMenu } from './SortMenu';

/**
 * Search and refresh are owned by the parent, since they concern the list below as well as this
 * header.
 */
interface RoutineHeaderProps {
  pageState: PageState;
  /** All rows of the tab, from which the filter options are built. */
  rows: ListedExecution[];
  /** Search text as typed. The list is filtered a moment later. */
  search: string;
  onSearch: (text: string) => void;
  onRefresh: () => void;
  /** Whether a manual refresh is running, including the download of the work package. */
  isRefreshing: boolean;
}

/** Header of the worker's lists, with tabs, scope, filters, sorting, and list or map. */
export function RoutineHeader(props: RoutineHeaderProps) {
  const { pageState, rows, search, onSearch, onRefresh, isRefreshing } = props;
  const { account, urlState, lists, words, isPhone } = pageState;
  const { tab, view, sort } = urlState;
  const [isFiltering, setIsFiltering] = useState(false);
  const showsReviews = tab === 'revisoes';
  // Permission for the current tab, not for the page: without it, the filter button, the search
  // field and the view tools are left out, even if the other tab is allowed.
  const maySeeTab = showsReviews ? account.maySeeReviews : account.maySeeExecutions;
  // Follows the list of the current tab, so a fetch of the other list doesn't disable the refresh
  // button.
  const { isFetching } = showsReviews ? lists.reviews : lists.executions;
  // The URL keeps filters that the current tab can't apply. On "revisoes", a chosen
  // `designatedIds` becomes an empty list here, so neither the badge counts it nor the drawer
  // shows it, and it counts again on "execucoes". Memoizing keeps the same object until the URL
  // filters or the tab change.
  const filters = useMemo(() => pickFiltersForTab(urlState.filters, tab), [urlState.filters, tab]);

  const viewToggle = <ListMapToggle view={view} onChange={(chosen) => urlState.change({ view: chosen })} />;
  // A manual refresh can outlast the list's own fetch because it includes the work package, so
  // either one keeps the button busy.
  const refreshButton = <RefreshButton isFetching={isFetching || isRefreshing} onClick={onRefresh} />;
  // Both components take the same three props, which lets one element below serve either layout.
  const FilterButton = isPhone ? PhoneFiltersButton : DesktopFiltersButton;
  const filterButton = maySeeTab && (
    <FilterButton
      activeCount={countActiveExecutionFilters(filters)}
      testId="routine-filter-button"
      onClick={() => setIsFiltering(true)}
    />
  );
  // Creating belongs to the executions tab and needs its own permission, which is separate from
  // the one for seeing the list.
  const newButton = !showsReviews && account.mayCreate && (
    <NewExecutionButton words={words} path={urlState.path} />
  );

  // The phone layout shows the refresh button in both views, whereas the desktop layout shows
  // sorting and refresh just beside the list and leaves only the view toggle beside the map. The
  // phone's scope selector appears only if the team scope is allowed, as there would otherwise be
  // a single choice.
  return (
    <>
      {isPhone && <ScreenReaderTitle>{showsReviews ? words.Reviews : words.Routine}</ScreenReaderTitle>}
      {isPhone && maySeeTab && (
        <PhoneRoutineHeader
          search={search}
          onSearch={onSearch}
          placeholder={`Buscar ${showsReviews ? words.reviews : words.executions}...`}
          hasDivider={view === 'lista'}
        >
          {viewToggle}
          <Box sx={{ display: 'flex' }}>
            {refreshButton}
            {newButton}
            {filterButton}
          </Box>
        </PhoneRoutineHeader>
      )}
      {!isPhone && (
        <DesktopRoutineHeader
          pageState={pageState}
          actions={
            <>
              {filterButton}
              {newButton}
            </>
          }
          tools={
            maySeeTab && (
              <>
                {viewToggle}
                {view === 'lista' && (
                  <>
                    <SortMenu
                      sort={sort}
                      words={words}
                      onChange={(chosen) => urlState.change({ sort: chosen })}
                    />
                    {refreshButton}
                  </>
                )}
              </>
            )
          }
        />
      )}
      <RoutineFilterDrawer
        open={isFiltering}
        onClose={() => setIsFiltering(false)}
        tab={tab}
        rows={rows}
        filters={filters}
        onChange={urlState.changeFilters}
        words={words}
      >
        {isPhone && (
          <SelectField
            label="Ordenar por"
            labels={getSortLabels(words)}
            value={sort}
            onChange={(chosen) => urlState.change({ sort: chosen })}
            testId="routine-mobile-sort-select"
          />
        )}
        {isPhone && lists.allowedScopes.includes('EQUIPE') && (
          <SelectField
            label="Escopo"
            labels={getScopeLabels(lists.allowedScopes)}
            value={lists.scope}
            onChange={(escopo) => urlState.change({ escopo })}
            testId="routine-mobile-scope-select"
          />
        )}
      </RoutineFilterDrawer>
    </>
  );
}
