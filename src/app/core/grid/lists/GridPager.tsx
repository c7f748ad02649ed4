import { useFocusAfterWork } from '../../widgets/focus/focusPlace';
import { PaginationBar } from '../../widgets/PaginationBar';
import type { GridList } from './gridList';

interface GridPagerProps {
  list: Omit<GridList<unknown>, 'rows'>;
  compact?: boolean;
}

/** The pages of a list. */
export function GridPager({ list, compact }: GridPagerProps) {
  const { page, pageSize, pageSizes, total, isWaiting = false, showPage, changePageSize } = list;
  useFocusAfterWork(isWaiting);

  return (
    <PaginationBar
      compact={compact}
      page={page}
      rowsPerPage={pageSize}
      rowsPerPageOptions={pageSizes}
      total={total}
      disabled={isWaiting}
      onPageChange={showPage}
      onRowsPerPageChange={changePageSize}
    />
  );
}
