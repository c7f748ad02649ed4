import { Box, Table, TableBody, TableCell, TableHead, TableRow, Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { CenteredLoader } from '../../../core/widgets/loading/CenteredLoader';

export interface StatisticsColumn<Row> {
  label: string;
  cell: (row: Row) => ReactNode;
  isNumber?: boolean;
}

/** A column of numbers, which some rows may not have. */
export const createNumberColumn = <Name extends string>(
  label: string,
  name: Name,
  format: (figure: number | null | undefined) => string,
): StatisticsColumn<{ [Figure in Name]?: number | null }> => ({
  label,
  isNumber: true,
  cell: (row) => format(row[name]),
});

interface StatisticsTableProps<Row> {
  /** The query whose response contains the rows. */
  query: Pick<UseQueryResult, 'isPending' | 'data'>;
  loadingText: string;
  rows: Row[];
  columns: StatisticsColumn<Row>[];
  /** Says that there are no rows, and what the user can do. */
  empty: readonly [string, string];
  /** On narrow screens, shows the first of the four columns on its own line, above the others. */
  stacks?: boolean;
}

/** A small table without sorting or paging. */
export function StatisticsTable<Row>(props: StatisticsTableProps<Row>) {
  const { query, loadingText, rows, columns, empty, stacks = false } = props;
  // without a response, it is unknown whether there are rows
  const [emptyText, advice] = query.data === undefined ? ['Não foi possível carregar.'] : empty;
  if (query.isPending) return <CenteredLoader message={loadingText} />;
  return (
    <Table size="small" sx={stacks ? [COMPACT, STACKED] : COMPACT}>
      <TableHead>
        <TableRow>
          {columns.map(({ label, isNumber }) => (
            <TableCell key={label} align={isNumber ? 'right' : 'left'}>
              {label}
            </TableCell>
          ))}
        </TableRow>
      </TableHead>
      <TableBody>
        {rows.length === 0 && (
          <TableRow>
            <TableCell colSpan={columns.length}>
              <Typography variant="body2" sx={{ fontWeight: 700 }}>
                {emptyText}
              </Typography>
              <Typography variant="body2" color="textSecondary">
                {advice}
              </Typography>
            </TableCell>
          </TableRow>
        )}
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have no id and no state
          <TableRow key={index}>
            {columns.map(({ label, cell, isNumber }) => (
              <TableCell key={label} align={isNumber ? 'right' : 'left'} data-label={label}>
                {cell(row)}
              </TableCell>
            ))}
          </TableRow>
        ))}
      </TableBody>
    </Table>
  );
}

export function NameAndDetailsCell({ name, details }: { name: ReactNode; details: ReactNode }) {
  return (
    <Box sx={{ overflowWrap: 'anywhere' }}>
      <Typography variant="body2" sx={{ fontWeight: 700 }}>
        {name}
      </Typography>
      <Typography variant="caption" color="textSecondary">
        {details}
      </Typography>
    </Box>
  );
}

const COMPACT = {
  '& th': { fontWeight: 700, lineHeight: 1.3 },
  '& td, & th': { px: 1, fontVariantNumeric: 'tabular-nums' },
  '& td:not(:first-of-type)': { whiteSpace: 'nowrap' },
  '& tbody tr:last-child td': { borderBottom: 0 },
};

const STACKED = {
  '@container (max-width: 560px)': {
    // hidden from view only: screen readers need it, but its width would exceed a phone's screen
    '& thead': { position: 'absolute', width: '1px', overflow: 'hidden', clipPath: 'inset(50%)' },
    '& tbody tr': {
      display: 'grid',
      gridTemplateColumns: 'minmax(0, 4fr) minmax(0, 3fr) minmax(0, 4fr)',
      py: 1,
      borderBottom: 1,
      borderColor: 'divider',
      '&:last-child': { borderBottom: 0 },
    },
    '& tbody td': {
      p: 0,
      border: 0,
      textAlign: 'left',
      '&:first-of-type': { gridColumn: '1 / -1' },
      '&:last-of-type:not(:first-of-type)': { justifySelf: 'end', textAlign: 'right' },
    },
    // a long status wraps instead of being cut off
    '& .MuiChip-root': { height: 'auto', minHeight: 24 },
    '& .MuiChip-label': { whiteSpace: 'normal', lineHeight: 1.3 },
    // shows the column's name above each value; screen readers already read it from the hidden table head
    '& tbody td:not(:first-of-type)::before': {
      content: 'attr(data-label) / ""',
      display: 'block',
      typography: 'caption',
      color: 'text.secondary',
    },
  },
};
