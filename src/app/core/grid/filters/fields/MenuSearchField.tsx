import { TextField } from '@mui/material';
import type { KeyboardEvent } from 'react';
import type { MenuSearch } from '../filterDefinitions';

interface MenuSearchFieldProps {
  search: MenuSearch;
  value: string;
  onChange: (text: string) => void;
}

export function MenuSearchField({ search, value, onChange }: MenuSearchFieldProps) {
  return (
    <TextField
      autoFocus
      fullWidth
      size="small"
      autoComplete="off"
      placeholder={search.placeholder}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={stopMenuTypeahead}
      slotProps={{ htmlInput: { 'aria-label': search.label } }}
      sx={{ mb: 0.5 }}
    />
  );
}

/**
 * Keeps typed letters from the menu, which would jump to an option that begins with them. Escape still closes the menu.
 */
function stopMenuTypeahead(event: KeyboardEvent) {
  if (event.key !== 'Escape') event.stopPropagation();
}
