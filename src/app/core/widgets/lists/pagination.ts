export const PAGE_SIZE_OPTIONS = [25, 50, 100];

export interface PageRange {
  pages: number;
  /** Index of the page, from 0, and never beyond the last page. */
  page: number;
  /** Numbers of the first and last row on the page, from 1. Both are 0 if there are no rows. */
  from: number;
  to: number;
}

export function getPageRange(page: number, rowsPerPage: number, total: number): PageRange {
  const pages = Math.max(1, Math.ceil(total / rowsPerPage));
  const current = Math.min(Math.max(page, 0), pages - 1);
  return {
    pages,
    page: current,
    from: total === 0 ? 0 : current * rowsPerPage + 1,
    to: Math.min(total, (current + 1) * rowsPerPage),
  };
}
