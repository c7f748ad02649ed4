import { Stack, TextField } from '@mui/material';
import type { ReactNode } from 'react';

interface GridToolbarProps {
  search: string;
  onSearch: (text: string) => void;
  /** The grid's buttons. */
  children: ReactNode;
}

export function GridToolbar({ search, onSearch, children }: GridToolbarProps) {
  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={1}
      sx={{ flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', mb: 1.5 }}
    >
      <TextField
        size="small"
        label="Busca geral"
        autoComplete="off"
        value={search}
        onChange={(event) => onSearch(event.target.value)}
        sx={{ flex: { xs: '1 1 100%', sm: '1 1 220px' } }}
      />
      {children}
    </Stack>
  );
}
