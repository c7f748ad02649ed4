import { Box, Checkbox, Radio, Tooltip } from '@mui/material';
import type { ReactNode } from 'react';
import type { RowSelection } from './useRowSelection';

interface RowBoxProps<Row> {
  row: Row;
  selection: RowSelection<Row>;
  /** What stands beside it on a card. */
  children?: ReactNode;
}

/** A press just beside it is meant for it, and not for the row; on a refused one it does nothing. */
export function RowBox<Row>({ row, selection, children }: RowBoxProps<Row>) {
  const refusal = selection.refusalOf?.(row) ?? '';
  const Control = selection.isSingle ? Radio : Checkbox;
  return (
    <Box component="label" sx={LABEL}>
      <Hint text={refusal}>
        <Control
          size="small"
          checked={selection.has(row)}
          disabled={refusal !== ''}
          // a radio button that is on doesn't change, but another press on it takes the choice back
          onClick={({ detail }) => (detail < 2 || !selection.isSingle) && selection.toggle(row)}
          slotProps={{ input: { 'aria-label': selection.labelOf(row) } }}
          sx={children ? { m: -1 } : undefined}
        />
      </Hint>
      {children}
    </Box>
  );
}

const LABEL = {
  display: 'flex',
  alignItems: 'center',
  gap: 1,
  // all of a table's cell
  'td > &': { height: '100%', mx: -1, px: 1 },
};

interface PageBoxProps<Row> {
  rows: Row[];
  selection: RowSelection<Row>;
}

/** Stands for all rows of the page that can be chosen. */
export function PageBox<Row>({ rows, selection }: PageBoxProps<Row>) {
  if (selection.isSingle) return null;
  const selectable = rows.filter((row) => !selection.refusalOf?.(row));
  const count = selectable.filter(selection.has).length;
  const isWhole = count > 0 && count === selectable.length;
  const isEmpty = selectable.length === 0;
  return (
    <Hint text={isEmpty ? selection.emptyPageText : selection.pageHint?.(isWhole)}>
      <Checkbox
        size="small"
        checked={isWhole}
        indeterminate={count > 0 && !isWhole}
        disabled={isEmpty}
        onChange={() => selection.togglePage(rows)}
        slotProps={{ input: { 'aria-label': selection.pageLabel } }}
      />
    </Hint>
  );
}

/** It covers the tick box of the next row. Whoever goes on to that one presses it, and not the hint. */
function Hint({ text, children }: { text: string | undefined; children: ReactNode }) {
  return (
    <Tooltip title={text} disableInteractive>
      {/* a disabled box tells nobody that the pointer is over it */}
      <span>{children}</span>
    </Tooltip>
  );
}
