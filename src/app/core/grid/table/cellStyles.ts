import type { Theme } from '@mui/material';

/** Marks what is cut at the end of its line; `TableTooltip` shows it whole. */
export const ONE_LINE = 'one-line';

/** It stays in view while the others are scrolled. */
export const FIXED = 'fixed';

/** Buttons and boxes need no room around them. */
export const WITH_CONTROLS = 'with-controls';

/** Pale, so that everything on it can still be read. */
export const SELECTED_GROUND = '#dbeeec';

const ringLines = ({ palette }: Theme) =>
  [2, -2].map((width) => `inset 0 ${width}px ${palette.primary.main}`).join();

export const TABLE_STYLES = {
  tableLayout: 'fixed',
  [`& .${ONE_LINE}`]: { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& th': { fontWeight: 700, px: 1 },
  // a name that is cut leaves room for the arrow
  '& .MuiTableSortLabel-root': { maxWidth: '100%', verticalAlign: 'top' },
  // pale where the table isn't sorted by it, so that one sees what it can be sorted by
  '& .MuiTableSortLabel-root:not(.Mui-active, :hover) .MuiTableSortLabel-icon': { opacity: 0.35 },
  '& td': {
    // no row is lower than one with buttons
    height: 45,
    px: 1,
    py: 0.75,
    typography: 'body2',
    borderBottom: 1,
    borderColor: 'divider',
  },
  [`& td.${WITH_CONTROLS}`]: { py: 0 },
  [`& td.${FIXED}`]: { position: 'sticky', zIndex: 1, bgcolor: 'inherit' },
  // opaque, since other columns pass under the fixed ones
  '& tbody tr': { bgcolor: 'background.paper' },
  '& tbody tr[data-odd=true]': { bgcolor: 'background.default' },
  '& tbody tr:hover': { bgcolor: 'grey.200' },
  '& tbody tr[aria-selected=true]': { bgcolor: SELECTED_GROUND },
  '& tbody tr[aria-disabled=true]': { bgcolor: 'grey.200', cursor: 'not-allowed' },
  // the cells show it: a ring around the row would lie under the fixed ones
  '& tbody tr:focus-visible': { boxShadow: 'none' },
  '& tbody tr:focus-visible td': { boxShadow: ringLines },
} as const;

/** Capitals are wide: smaller ones take no more room than the usual headings. */
export const CAPITAL_STYLES = {
  ...TABLE_STYLES,
  '& th': { ...TABLE_STYLES['& th'], textTransform: 'uppercase', fontSize: '0.75rem' },
} as const;
