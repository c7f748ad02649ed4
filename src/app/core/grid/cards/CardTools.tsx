/*
 * Offers above the cards what needs a table header otherwise: a choice of order, and a checkbox
 * for the page unless the selection is single. The choices are derived from the columns on each
 * render, and the chosen one is handed to the `changeSort` of `list`, which also supplies the
 * order shown as current.
 */
import { FormControlLabel, MenuItem, Stack, TextField } from '@mui/material';
import type { GridColumn } from '../columns/gridColumns';
import type { GridSort, TableRows } from '../lists/gridList';
import { PageBox } from '../table/SelectionBoxes';
import type { RowSelection } from '../table/useRowSelection';

interface CardToolsProps<Row> {
  list: TableRows<Row>;
  columns: GridColumn<Row>[];
  selection?: RowSelection<Row>;
}

/** Sorting, and selection of a whole page, for cards: a table has them in its header. */
export function CardTools<Row>({ list, columns, selection }: CardToolsProps<Row>) {
  return (
    <Stack direction="row" useFlexGap spacing={1} sx={TOOLS}>
      {selection && !selection.isSingle && (
        <FormControlLabel
          label="Selecionar página"
          control={<PageBox rows={list.rows} selection={selection} />}
        />
      )}
      <OrderField list={list} columns={columns} />
    </Stack>
  );
}

const TOOLS = { flexWrap: 'wrap', alignItems: 'center', '&:not(:empty)': { mb: 1.5 } };

/**
 * Select values are compared as text, so key and direction are joined: key `nome` with direction
 * `desc` becomes `nome:desc`.
 */
const nameOf = ({ key, direction }: GridSort) => `${key}:${direction}`;

function OrderField<Row>({ list, columns }: CardToolsProps<Row>) {
  const { rows, sort, changeSort } = list;
  const orders = columns.flatMap(ordersOf);
  // Besides lists that can't be sorted, this hides the field when fewer than two rows are present,
  // as their order can't change.
  if (!sort || !changeSort || rows.length < 2 || orders.length === 0) return null;
  const present = orders.find((order) => nameOf(order.sort) === nameOf(sort));
  return (
    <TextField
      select
      size="small"
      label="Ordenar por"
      value={present ? nameOf(sort) : ''}
      onChange={({ target }) => {
        // Maps the text back to the sort object it was made from, which avoids splitting a key
        // that may itself contain a colon.
        const chosen = orders.find((order) => nameOf(order.sort) === target.value);
        if (chosen) changeSort(chosen.sort);
      }}
      sx={{ flex: 1, minWidth: 200, maxWidth: { sm: 320 } }}
    >
      {orders.map(({ sort: order, text }) => (
        <MenuItem key={nameOf(order)} value={nameOf(order)}>
          {text}
        </MenuItem>
      ))}
    </TextField>
  );
}

function ordersOf<Row>({ sortKey: key, label, sortNames }: GridColumn<Row>) {
  // An empty array makes `flatMap` skip a column that can't be sorted.
  if (key === undefined) return [];
  const [upwards, downwards] = sortNames ?? [`${label} (A–Z)`, `${label} (Z–A)`];
  return [
    { sort: { key, direction: 'asc' as const }, text: upwards },
    { sort: { key, direction: 'desc' as const }, text: downwards },
  ];
}
