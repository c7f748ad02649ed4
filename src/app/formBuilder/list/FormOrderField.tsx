/*
 * Offers the sort orders of the forms as a select field, for layouts without column headings. Each
 * order is converted to a text for the select and found again by that text when chosen.
 */
import { MenuItem, TextField } from '@mui/material';
import type { GridSort } from '../../core/grid/lists/gridList';

/**
 * Three keys with two directions each give six options, such as 'Nome (A–Z)' and 'Nome (Z–A)'.
 */
const ORDERS = [
  { key: 'nome', label: 'Nome' },
  { key: 'categoria', label: 'Categoria' },
  { key: 'ativo', label: 'Status' },
].flatMap(({ key, label }) => [
  { sort: { key, direction: 'asc' as const }, label: `${label} (A–Z)` },
  { sort: { key, direction: 'desc' as const }, label: `${label} (Z–A)` },
]);

/**
 * Options need a string value, so key and direction become one text, such as 'nome:asc'.
 */
const textOf = ({ key, direction }: GridSort) => `${key}:${direction}`;

interface FormOrderFieldProps {
  sort: GridSort;
  onChange: (sort: GridSort) => void;
}

/** Cards have no headings to press. */
export function FormOrderField({ sort, onChange }: FormOrderFieldProps) {
  return (
    <TextField
      select
      fullWidth
      size="small"
      label="Ordenar por"
      value={textOf(sort)}
      onChange={({ target }) => {
        // Looks up the order instead of splitting the text, which keeps the direction typed. A
        // text that matches no order is ignored.
        const chosen = ORDERS.find((order) => textOf(order.sort) === target.value);
        if (chosen) onChange(chosen.sort);
      }}
      sx={{ mb: 1.5 }}
    >
      {ORDERS.map((order) => (
        <MenuItem key={textOf(order.sort)} value={textOf(order.sort)}>
          {order.label}
        </MenuItem>
      ))}
    </TextField>
  );
}
