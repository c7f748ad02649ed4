import { Box, Table, TableBody, TableCell, TableHead, TableRow, Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { CenteredLoader } from '../../../core/widgets/loading/CenteredLoader';

export interface FiguresColumn<Row> {
  label: string;
  cell: (row: Row) => ReactNode;
  isNumber?: boolean;
}

/** A column of figures, which a row may lack. */
export const figureColumn = <Name extends string>(
  label: string,
  name: Name,
  write: (figure: number | null | undefined) => string,
): FiguresColumn<{ [Figure in Name]?: number | null }> => ({
  label,
  isNumber: true,
  cell: (row) => write(row[name]),
});

interface FiguresTableProps<Row> {
  /** Of which the rows are a part. */
  query: Pick<UseQueryResult, 'isPending' | 'data'>;
  loadingText: string;
  rows: Row[];
  columns: FiguresColumn<Row>[];
  /** That there is nothing, and what to do about it. */
  empty: readonly [string, string];
  /** Where there is little room, the first of its four columns gets a line of its own, with the others below it. */
  stacks?: boolean;
}

/** A few rows, shown whole. */
export function FiguresTable<Row>(props: FiguresTableProps<Row>) {
  const { query, loadingText, rows, columns, empty, stacks = false } = props;
  // only a response can say that there is nothing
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
          // biome-ignore lint/suspicious/noArrayIndexKey: rows hold nothing of their own, and are always drawn together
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

/** A name, and what else tells it apart. */
export function NamedCell({ name, details }: { name: ReactNode; details: ReactNode }) {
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
    // heard, not seen; with its own width it would make a phone's page wider than the screen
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
    // a status is told whole, if need be in two lines
    '& .MuiChip-root': { height: 'auto', minHeight: 24 },
    '& .MuiChip-label': { whiteSpace: 'normal', lineHeight: 1.3 },
    // each figure under its name, which the hidden heading has said to those who hear the page
    '& tbody td:not(:first-of-type)::before': {
      content: 'attr(data-label) / ""',
      display: 'block',
      typography: 'caption',
      color: 'text.secondary',
    },
  },
};
