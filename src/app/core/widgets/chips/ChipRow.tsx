import { Stack, type SxProps, type Theme } from '@mui/material';
import type { ReactNode } from 'react';

interface ChipRowProps {
  children: ReactNode;
  sx?: SxProps<Theme>;
}

/** As many lines as the chips need. */
export function ChipRow({ children, sx }: ChipRowProps) {
  return (
    <Stack direction="row" useFlexGap spacing={0.5} sx={{ flexWrap: 'wrap', ...sx }}>
      {children}
    </Stack>
  );
}
