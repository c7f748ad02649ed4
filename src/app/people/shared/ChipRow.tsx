/*
 * Lays out its children in a row that wraps when space runs out.
 */
import { Stack } from '@mui/material';
import type { ReactNode } from 'react';

export function ChipRow({ children }: { children: ReactNode }) {
  return (
    <Stack direction="row" useFlexGap spacing={0.5} sx={{ flexWrap: 'wrap' }}>
      {children}
    </Stack>
  );
}
