/*
 * Draws the sort field and the page checkbox above a list of cards. Each column with a sort key
 * yields an ascending and a descending choice, identified by a string that serves as the field's
 * value and is looked up again when the user picks one. The current sort stays in `list`: a pick
 * only calls its `changeSort`.
 */
import { FormControlLabel, MenuItem, Stack, TextField } from '@mui/material';
import type { GridColumn } from '../columns/gridColumns';
import type { GridSort, TableRows } from '../lists/gridList';
import { PageCheckbox } from '../table/SelectionCheckboxes';
import type { RowSelection } from '../table/useRowSelection';

interface CardListControlsProps<Row> {
  list: TableRows<Row>;
  columns: GridColumn<Row>[];
  selection?: RowSelection<Row>;
}

/** Controls to sort cards, and to select the whole page: a table has them in its header. */
export function CardListControls<Row>({ list, columns, selection }: CardListControlsProps<Row>) {
  return (
    <Stack direction="row" useFlexGap spacing={1} sx={TOOLS}>
      {selection && !selection.isSingle && (
        <FormControlLabel
          label="Selecionar página"
          control={<PageCheckbox rows={list.rows} selection={selection} />}
        />
      )}
      <SortOrderSelect list={list} columns={columns} />
    </Stack>
  );
}

/**
 * The margin is left out when neither control renders anything, so that no gap remains above the
 * cards.
 */
const TOOLS = { flexWrap: 'wrap', alignItems: 'center', '&:not(:empty)': { mb: 1.5 } };

const toSortOptionValue = ({ key, direction }: GridSort) => `${key}:${direction}`;

function SortOrderSelect<Row>({ list, columns }: CardListControlsProps<Row>) {
  const { rows, sort, changeSort } = list;
  const orders = columns.flatMap(listSortOptions);
  if (!sort || !changeSort || rows.length < 2 || orders.length === 0) return null;
  // The list may be sorted in a way that no column offers here. The field is then empty, as a
  // select needs a value that matches one of its items.
  const present = orders.find((order) => toSortOptionValue(order.sort) === toSortOptionValue(sort));
  return (
    <TextField
      select
      size="small"
      label="Ordenar por"
      value={present ? toSortOptionValue(sort) : ''}
      onChange={({ target }) => {
        const chosen = orders.find((order) => toSortOptionValue(order.sort) === target.value);
        if (chosen) changeSort(chosen.sort);
      }}
      sx={{ flex: 1, minWidth: 200, maxWidth: { sm: 320 } }}
    >
      {orders.map(({ sort: order, text }) => (
        <MenuItem key={toSortOptionValue(order)} value={toSortOptionValue(order)}>
          {text}
        </MenuItem>
      ))}
    </TextField>
  );
}

function listSortOptions<Row>({ sortKey: key, label, sortNames }: GridColumn<Row>) {
  if (key === undefined) return [];
  // Names are taken by position, ascending first. Without `sortNames`, the label "Nome" gives
  // "Nome (A–Z)" and "Nome (Z–A)".
  const [upwards, downwards] = sortNames ?? [`${label} (A–Z)`, `${label} (Z–A)`];
  return [
    { sort: { key, direction: 'asc' as const }, text: upwards },
    { sort: { key, direction: 'desc' as const }, text: downwards },
  ];
}
