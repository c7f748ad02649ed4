import { Stack } from '@mui/material';
import type { ReactNode } from 'react';

interface ChipRowProps {
  children: ReactNode;
  sx?: { mt?: number; my?: number };
}

/** Chips in a row, which continues on the next line if it is full. */
export function ChipRow({ children, sx }: ChipRowProps) {
  return (
    <Stack direction="row" useFlexGap spacing={0.5} sx={{ flexWrap: 'wrap', ...sx }}>
      {children}
    </Stack>
  );
}
