import type { Theme } from '@mui/material';

/** Class for text that is cut off at the end of its line. `TableTooltip` shows it in full. */
export const ONE_LINE = 'one-line';

/** Class for columns that stay in view when the table is scrolled sideways. */
export const FIXED = 'fixed';

/** Class for cells with buttons or checkboxes, which need no padding. */
export const WITH_CONTROLS = 'with-controls';

/** Background of selected rows, pale enough for texts of any colour. */
export const SELECTED_BACKGROUND = '#dbeeec';

const getFocusRingShadow = ({ palette }: Theme) =>
  [2, -2].map((width) => `inset 0 ${width}px ${palette.primary.main}`).join();

export const TABLE_STYLES = {
  tableLayout: 'fixed',
  [`& .${ONE_LINE}`]: { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& th': { fontWeight: 700, px: 1 },
  // leaves room for the sort arrow beside a label that is cut off
  '& .MuiTableSortLabel-root': { maxWidth: '100%', verticalAlign: 'top' },
  // a pale arrow shows that the table can be sorted by this column
  '& .MuiTableSortLabel-root:not(.Mui-active, :hover) .MuiTableSortLabel-icon': { opacity: 0.35 },
  '& td': {
    // as high as a row with buttons
    height: 45,
    px: 1,
    py: 0.75,
    typography: 'body2',
    borderBottom: 1,
    borderColor: 'divider',
  },
  [`& td.${WITH_CONTROLS}`]: { py: 0 },
  [`& td.${FIXED}`]: { position: 'sticky', zIndex: 1, bgcolor: 'inherit' },
  // an opaque background, as other columns scroll behind the fixed ones
  '& tbody tr': { bgcolor: 'background.paper' },
  '& tbody tr[data-odd=true]': { bgcolor: 'background.default' },
  '& tbody tr:hover': { bgcolor: 'grey.200' },
  '& tbody tr[aria-selected=true]': { bgcolor: SELECTED_BACKGROUND },
  '& tbody tr[aria-disabled=true]': { bgcolor: 'grey.200', cursor: 'not-allowed' },
  // the cells draw the focus ring: around the row, fixed columns would cover it
  '& tbody tr:focus-visible': { boxShadow: 'none' },
  '& tbody tr:focus-visible td': { boxShadow: getFocusRingShadow },
} as const;

/** Table styles for headings in capitals, with a smaller font, as capitals are wider. */
export const CAPITAL_STYLES = {
  ...TABLE_STYLES,
  '& th': { ...TABLE_STYLES['& th'], textTransform: 'uppercase', fontSize: '0.75rem' },
} as const;
