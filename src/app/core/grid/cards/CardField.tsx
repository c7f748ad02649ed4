import { Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';

/** A value with its label, on a card or in a drawer. */
export function CardField({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Stack direction="row" spacing={2} sx={{ justifyContent: 'space-between', alignItems: 'baseline' }}>
      <Typography variant="caption" color="textSecondary" sx={{ flexShrink: 0 }}>
        {label}
      </Typography>
      <Typography component="div" variant="body2" sx={VALUE}>
        {children}
      </Typography>
    </Stack>
  );
}

const VALUE = {
  fontWeight: 700,
  textAlign: 'right',
  minWidth: 0,
  overflowWrap: 'anywhere',
  // aligns chips that wrap onto several lines
  '& > .MuiStack-root': { justifyContent: 'flex-end' },
};
