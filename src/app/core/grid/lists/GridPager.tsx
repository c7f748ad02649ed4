/*
 * Passes a list's paging state to the pagination bar and hands the user's choice of page or page
 * size back through the list's own callbacks. It holds no page state itself.
 */
import { useIsNarrowScreen } from '../../layout/useIsNarrowScreen';
import { useRestoreFocusAfterWork } from '../../widgets/focus/restoreFocus';
import { PaginationBar } from '../../widgets/lists/PaginationBar';
import type { GridList } from './gridList';

interface GridPagerProps {
  /**
   * Rows are left out, as the pager only needs counts, texts and callbacks.
   */
  list: Omit<GridList<unknown>, 'rows'>;
  /** Keeps the pager on one line. By default, only on wide screens. */
  compact?: boolean;
}

export function GridPager({ list, compact }: GridPagerProps) {
  const { page, pageSize, pageSizes, total, isWaiting = false, showPage, changePageSize } = list;
  const isNarrow = useIsNarrowScreen();
  useRestoreFocusAfterWork(isWaiting);

  // With `??`, an explicit `compact={false}` wins even on wide screens.
  return (
    <PaginationBar
      compact={compact ?? !isNarrow}
      page={page}
      rowsPerPage={pageSize}
      rowsPerPageOptions={pageSizes}
      words={list.pagerWords}
      total={total}
      disabled={isWaiting}
      onPageChange={showPage}
      onRowsPerPageChange={changePageSize}
    />
  );
}
