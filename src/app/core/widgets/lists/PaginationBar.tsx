/*
 * Shows which part of a list is visible and lets the user change the page or its size. It keeps no
 * state: choices go out through the two callbacks, and the bar changes once the caller passes new
 * props. Callers count pages from 0 while `Pagination` counts from 1, so the number is converted
 * in both directions here.
 */
import { MenuItem, Pagination, Select, Stack, Typography } from '@mui/material';
import { useIsPhoneWidth } from '../../layout/useIsPhoneWidth';
import { getPageRange, PAGE_SIZE_OPTIONS } from './pagination';

/** Texts of the pagination bar, for lists that need other ones. */
export interface PaginationTexts {
  /** Label before the number of rows per page. */
  sizes?: string;
  /**
   * Describes the current page, in lists that count pages instead of rows. A single page then has no pagination bar.
   */
  place?: (page: number, pages: number) => string;
}

interface PaginationBarProps {
  /** Starts at 0. */
  page: number;
  rowsPerPage: number;
  /**
   * Rows of the whole list, not of the current page.
   */
  total: number;
  disabled?: boolean;
  compact?: boolean;
  /**
   * With a single entry there is nothing to choose, so the selector and its label are left out.
   */
  rowsPerPageOptions?: number[];
  words?: PaginationTexts;
  /**
   * Receives a page that starts at 0: pressing "3" reports 2.
   */
  onPageChange: (page: number) => void;
  onRowsPerPageChange: (rowsPerPage: number) => void;
}

export function PaginationBar({
  page,
  rowsPerPage,
  total,
  disabled = false,
  compact = false,
  rowsPerPageOptions = PAGE_SIZE_OPTIONS,
  words: { sizes = 'Registros por página:', place } = {},
  onPageChange,
  onRowsPerPageChange,
}: PaginationBarProps) {
  const isPhone = useIsPhoneWidth();
  // The position text and the page buttons both read the page from this result rather than from
  // the prop, so they agree with each other.
  const shown = getPageRange(page, rowsPerPage, total);
  // Compares with the smallest size offered, not the current one. With sizes 10 and 25, 20 rows at
  // 25 per page fit on one page, but the bar stays so that 10 can still be chosen; at 10 rows or
  // fewer it disappears. Lists without `place` keep the bar even when empty. The return must stay
  // below the hook, which has to run on every render.
  if (place && total <= Math.min(...rowsPerPageOptions)) return null;
  const fontSize = compact ? '0.75rem' : '0.875rem';

  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={1}
      sx={{
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: 'space-between',
        minHeight: compact ? 42 : 52,
        px: 1,
        pt: { xs: 1, sm: 0 },
        borderTop: 1,
        borderColor: 'divider',
      }}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        {rowsPerPageOptions.length > 1 && (
          <>
            {!isPhone && <Typography sx={{ fontSize }}>{sizes}</Typography>}
            <Select
              size="small"
              disabled={disabled}
              value={rowsPerPage}
              onChange={(event) => onRowsPerPageChange(Number(event.target.value))}
              inputProps={{ 'aria-label': sizes.replace(':', '') }}
              sx={{ fontSize, height: compact ? 28 : 32 }}
            >
              {rowsPerPageOptions.map((option) => (
                <MenuItem key={option} value={option}>
                  {option}
                </MenuItem>
              ))}
            </Select>
          </>
        )}
        {/* lists that count pages announce the number of their results elsewhere */}
        <Typography role={place ? undefined : 'status'} sx={{ fontSize }}>
          {place?.(shown.page + 1, shown.pages) ??
            `${shown.from}–${shown.to} de ${total.toLocaleString('pt-BR')}`}
        </Typography>
      </Stack>
      <Pagination
        shape="rounded"
        color="primary"
        size={isPhone || compact ? 'small' : 'medium'}
        disabled={disabled}
        count={shown.pages}
        page={shown.page + 1}
        onChange={(_event, chosen) => onPageChange(chosen - 1)}
        showFirstButton={!isPhone}
        showLastButton={!isPhone}
        siblingCount={isPhone ? 0 : 1}
        boundaryCount={1}
      />
    </Stack>
  );
}
