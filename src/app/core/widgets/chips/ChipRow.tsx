import { Stack } from '@mui/material';
import type { ReactNode } from 'react';

interface ChipRowProps {
  children: ReactNode;
  /** The room that it keeps from what stands around it. */
  sx?: { mt?: number; my?: number };
}

/** As many lines as the chips need. */
export function ChipRow({ children, sx }: ChipRowProps) {
  return (
    <Stack direction="row" useFlexGap spacing={0.5} sx={{ flexWrap: 'wrap', ...sx }}>
      {children}
    </Stack>
  );
}
