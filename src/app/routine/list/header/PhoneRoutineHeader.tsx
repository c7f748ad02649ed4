/*
 * Draws the phone header: a search field, a row for the caller's buttons and, if wanted, a
 * dividing line. The search text is controlled by the parent, which gets the full text on each
 * edit.
 */
import SearchIcon from '@mui/icons-material/Search';
import { Divider, InputAdornment, Stack, TextField } from '@mui/material';
import type { ReactNode } from 'react';

interface PhoneRoutineHeaderProps {
  search: string;
  onSearch: (text: string) => void;
  /**
   * Doubles as the field's accessible name, without its trailing dots: "Buscar itens..." is
   * announced as "Buscar itens". Dots elsewhere in the text are kept.
   */
  placeholder: string;
  /** Whether to draw a line below the header. Only lists need it, not the map. */
  hasDivider: boolean;
  /** The buttons below the search field. */
  children: ReactNode;
}

export function PhoneRoutineHeader(props: PhoneRoutineHeaderProps) {
  const { search, onSearch, placeholder, hasDivider, children } = props;
  return (
    <>
      <TextField
        fullWidth
        size="small"
        type="search"
        autoComplete="off"
        data-testid="routine-mobile-search"
        placeholder={placeholder}
        value={search}
        onChange={({ target }) => onSearch(target.value)}
        slotProps={{
          htmlInput: { 'aria-label': placeholder.replace(/\.+$/, ''), enterKeyHint: 'search' },
          input: {
            startAdornment: (
              <InputAdornment position="start">
                <SearchIcon />
              </InputAdornment>
            ),
          },
        }}
      />
      <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between', my: 1 }}>
        {children}
      </Stack>
      {hasDivider && <Divider sx={{ mb: 1 }} />}
    </>
  );
}
