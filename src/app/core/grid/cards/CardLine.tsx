import { Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';

/** A value of a card or drawer with its name. */
export function CardLine({ label, children }: { label: string; children: ReactNode }) {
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
  // chips that need several lines
  '& > .MuiStack-root': { justifyContent: 'flex-end' },
};
