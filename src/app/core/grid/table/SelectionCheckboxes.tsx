import { Box, Checkbox, Radio, Tooltip } from '@mui/material';
import type { ReactNode } from 'react';
import type { RowSelection } from './useRowSelection';

interface RowCheckboxProps<Row> {
  row: Row;
  selection: RowSelection<Row>;
  /** Content beside the checkbox, on cards. */
  children?: ReactNode;
}

/** Selects a row. Its label fills the table cell, so that a click beside the checkbox doesn't open the row. */
export function RowCheckbox<Row>({ row, selection, children }: RowCheckboxProps<Row>) {
  const refusal = selection.refusalOf?.(row) ?? '';
  const Control = selection.isSingle ? Radio : Checkbox;
  return (
    <Box component="label" sx={LABEL}>
      <CheckboxTooltip text={refusal}>
        <Control
          size="small"
          checked={selection.has(row)}
          disabled={refusal !== ''}
          // a second click on a selected radio button deselects it, which `onChange` wouldn't report
          onClick={({ detail }) => (detail < 2 || !selection.isSingle) && selection.toggle(row)}
          slotProps={{ input: { 'aria-label': selection.labelOf(row) } }}
          sx={children ? { m: -1 } : undefined}
        />
      </CheckboxTooltip>
      {children}
    </Box>
  );
}

const LABEL = {
  display: 'flex',
  alignItems: 'center',
  gap: 1,
  // fills the whole table cell
  'td > &': { height: '100%', mx: -1, px: 1 },
};

interface PageCheckboxProps<Row> {
  rows: Row[];
  selection: RowSelection<Row>;
}

/** Checkbox that selects all selectable rows of the page. */
export function PageCheckbox<Row>({ rows, selection }: PageCheckboxProps<Row>) {
  if (selection.isSingle) return null;
  const selectable = rows.filter((row) => !selection.refusalOf?.(row));
  const count = selectable.filter(selection.has).length;
  const isWhole = count > 0 && count === selectable.length;
  const isEmpty = selectable.length === 0;
  return (
    <CheckboxTooltip text={isEmpty ? selection.emptyPageText : selection.pageHint?.(isWhole)}>
      <Checkbox
        size="small"
        checked={isWhole}
        indeterminate={count > 0 && !isWhole}
        disabled={isEmpty}
        onChange={() => selection.togglePage(rows)}
        slotProps={{ input: { 'aria-label': selection.pageLabel } }}
      />
    </CheckboxTooltip>
  );
}

/** Tooltip of a checkbox. It lets clicks through, as it covers the checkbox of the next row. */
function CheckboxTooltip({ text, children }: { text: string | undefined; children: ReactNode }) {
  return (
    <Tooltip title={text} disableInteractive>
      {/* on a `span`, as disabled checkboxes fire no pointer events */}
      <span>{children}</span>
    </Tooltip>
  );
}
