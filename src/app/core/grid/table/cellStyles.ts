/** Marks what is cut at the end of its line; `CutTextTooltip` shows it whole. */
export const ONE_LINE = 'one-line';

/** Pale, so that everything on it can still be read. */
export const SELECTED_GROUND = '#dbeeec';

export const TABLE_STYLES = {
  tableLayout: 'fixed',
  [`& .${ONE_LINE}`]: { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& th': { fontWeight: 700 },
  // only a line of text ends in dots where it is cut
  '& .MuiTableSortLabel-root': { display: 'inline' },
  // no row is lower than one with buttons
  '& td': { height: 45 },
  // opaque, since other columns pass under the fixed ones
  '& tbody tr': { bgcolor: 'background.paper' },
  '& tbody tr[data-odd=true]': { bgcolor: 'background.default' },
  '& tbody tr:hover': { bgcolor: 'grey.200' },
  '& tbody tr[aria-selected=true]': { bgcolor: SELECTED_GROUND },
  '& tbody tr[aria-disabled=true]': { bgcolor: 'grey.200', cursor: 'not-allowed' },
} as const;
