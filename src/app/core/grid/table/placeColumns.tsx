import type { GridColumn } from '../columns/gridColumns';
import type { TableColumns } from '../columns/useGridColumns';
import type { PlacedColumn } from './frame/columnLayout';
import { type RowAction, RowActions } from './RowActions';
import { RowBox } from './SelectionBoxes';
import type { RowSelection } from './useRowSelection';

export interface ColumnChoice<Row> {
  columns: TableColumns<Row>;
  /** Columns that nobody moves, before the others. */
  fixedColumns?: GridColumn<Row>[];
  /** What can be done with a row; false stands for what this user may not do. */
  rowActions?: (row: Row) => (RowAction | false)[];
  /** In pixels, as a mouse needs it. */
  actionsWidth?: number;
  /** Its buttons say what they do, as on a card. */
  actionsInWords?: boolean;
  /** The column of buttons stands after the others. */
  actionsLast?: boolean;
  selection?: RowSelection<Row>;
}

export const SELECTION_KEY = 'selecao';
export const ACTIONS_WIDTH = 104;

/** All columns of a table in the order in which they are drawn. */
export function placeColumns<Row>(choice: ColumnChoice<Row>, isTouched: boolean): PlacedColumn<Row>[] {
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
    cell: (row) => <RowBox row={row} selection={selection} />,
  };
  const actions: PlacedColumn<Row> | false = rowActions !== undefined && {
    key: 'acoes',
    label: 'Ações',
    // fingers get icons half as wide again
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
