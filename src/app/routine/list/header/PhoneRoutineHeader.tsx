import SearchIcon from '@mui/icons-material/Search';
import { Divider, InputAdornment, Stack, TextField } from '@mui/material';
import type { ReactNode } from 'react';

interface PhoneRoutineHeaderProps {
  search: string;
  onSearch: (text: string) => void;
  placeholder: string;
  /** Sets the rows of a list apart; a map has an edge of its own. */
  hasDivider: boolean;
  /** The buttons below the field. */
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
