import { useEffect, useRef } from 'react';
import { PaginationBar } from '../../widgets/PaginationBar';
import type { GridList } from './gridList';

interface GridPagerProps {
  list: Omit<GridList<unknown>, 'rows'>;
  compact?: boolean;
}

/** The pages of a list. */
export function GridPager({ list, compact }: GridPagerProps) {
  const { page, pageSize, pageSizes, total, isWaiting = false, showPage, changePageSize } = list;
  const pressed = useRef<Element | null>(null);
  const notePressed = () => {
    pressed.current = document.activeElement;
  };

  // a button that rests while its page is on the way loses the focus, and the keyboard would start from the top
  useEffect(() => {
    if (isWaiting || document.activeElement !== document.body) return;
    if (pressed.current instanceof HTMLElement) pressed.current.focus({ preventScroll: true });
    pressed.current = null;
  }, [isWaiting]);

  return (
    <PaginationBar
      compact={compact}
      page={page}
      rowsPerPage={pageSize}
      rowsPerPageOptions={pageSizes}
      total={total}
      disabled={isWaiting}
      onPageChange={(chosen) => {
        notePressed();
        showPage(chosen);
      }}
      onRowsPerPageChange={(chosen) => {
        notePressed();
        changePageSize(chosen);
      }}
    />
  );
}
