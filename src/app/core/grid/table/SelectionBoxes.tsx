import { Checkbox, Radio, Tooltip } from '@mui/material';
import type { RowSelection } from './useRowSelection';

interface RowBoxProps<Row> {
  row: Row;
  selection: RowSelection<Row>;
}

export function RowBox<Row>({ row, selection }: RowBoxProps<Row>) {
  const refusal = selection.refusalOf?.(row) ?? '';
  const Box = selection.isSingle ? Radio : Checkbox;
  return (
    <Tooltip title={refusal}>
      <span>
        <Box
          size="small"
          checked={selection.has(row)}
          disabled={refusal !== ''}
          onChange={() => selection.toggle(row)}
          slotProps={{ input: { 'aria-label': selection.labelOf(row) } }}
        />
      </span>
    </Tooltip>
  );
}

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
  return (
    <Checkbox
      size="small"
      checked={isWhole}
      indeterminate={count > 0 && !isWhole}
      disabled={selectable.length === 0}
      onChange={() => selection.togglePage(rows)}
      slotProps={{ input: { 'aria-label': selection.pageLabel } }}
    />
  );
}
