import type { GridColumn } from '../columns/gridColumns';
import type { TableColumns } from '../columns/useGridColumns';
import type { PlacedColumn } from './frame/columnLayout';
import { type RowAction, RowActions } from './RowActions';
import { RowCheckbox } from './SelectionCheckboxes';
import type { RowSelection } from './useRowSelection';

export interface TableColumnOptions<Row> {
  columns: TableColumns<Row>;
  /** Columns before the others, which users can't move. */
  fixedColumns?: GridColumn<Row>[];
  /** Actions for a row; false for those that the user isn't allowed. */
  rowActions?: (row: Row) => (RowAction | false)[];
  /** Width of the column with actions in pixels, for a mouse. Touch screens get more. */
  actionsWidth?: number;
  /** Shows the actions as text instead of icons. */
  actionsInWords?: boolean;
  actionsLast?: boolean;
  selection?: RowSelection<Row>;
}

export const SELECTION_KEY = 'selecao';
export const ACTIONS_WIDTH = 104;

/** Returns all columns of a table in display order, with those for selection and actions. */
export function buildTableColumns<Row>(
  choice: TableColumnOptions<Row>,
  isTouched: boolean,
): PlacedColumn<Row>[] {
  const { columns, fixedColumns = [], rowActions, actionsLast = false, selection } = choice;
  const { actionsInWords: inWords = false } = choice;
  const noText = () => '';
  const boxes: PlacedColumn<Row> | false = selection !== undefined && {
    key: SELECTION_KEY,
    label: selection.pageLabel,
    minWidth: 56,
    isFixed: true,
    hasControls: true,
    text: noText,
    cell: (row) => <RowCheckbox row={row} selection={selection} />,
  };
  const actions: PlacedColumn<Row> | false = rowActions !== undefined && {
    key: 'acoes',
    label: 'Ações',
    // icons are larger on touch screens
    minWidth: (choice.actionsWidth ?? ACTIONS_WIDTH) * (isTouched && !inWords ? 1.5 : 1),
    isFixed: true,
    hasControls: true,
    text: noText,
    cell: (row) => <RowActions actions={rowActions(row)} inWords={inWords} />,
  };
  const fixed = fixedColumns.map((column) => ({ ...column, isFixed: true }));
  const placed = actionsLast
    ? [boxes, ...fixed, ...columns.visible, actions && { ...actions, isFixed: false }]
    : [boxes, actions, ...fixed, ...columns.visible];
  return placed.filter((column) => column !== false);
}
