/*
 * Introduces a page of figures with a heading and text on one side and details about the data,
 * passed as children, on the other. The two sides are stacked on narrow screens and stand next to
 * each other from `md` upwards.
 */
import { Box, Paper, Typography } from '@mui/material';
import type { ReactNode } from 'react';

interface IntroPanelProps {
  overline: string;
  title: string;
  text: string;
  /** Says which data the figures below cover, such as their period. */
  children: ReactNode;
}

export function IntroPanel({ overline, title, text, children }: IntroPanelProps) {
  // From `md` on, the children are aligned to the right edge and take at most 40% of the width, so
  // they can't squeeze the title. Chips set their own alignment, as they would otherwise stretch
  // across the column on narrow screens.
  return (
    <Paper
      variant="outlined"
      sx={{
        display: 'flex',
        flexDirection: { xs: 'column', md: 'row' },
        justifyContent: 'space-between',
        gap: { xs: 1, md: 4 },
        p: { xs: 1.5, sm: 2 },
      }}
    >
      <div>
        <Typography variant="overline" color="primary" sx={{ fontWeight: 700, lineHeight: 1.5 }}>
          {overline}
        </Typography>
        <Typography
          component="h2"
          variant="h6"
          sx={{ fontSize: { xs: '1rem', sm: '1.25rem' }, lineHeight: 1.3 }}
        >
          {title}
        </Typography>
        {/* hidden on phones, to leave space for the figures */}
        <Typography variant="body2" color="textSecondary" sx={{ display: { xs: 'none', sm: 'block' } }}>
          {text}
        </Typography>
      </div>
      <Box
        sx={{
          display: 'flex',
          flexDirection: 'column',
          alignItems: { md: 'flex-end' },
          justifyContent: 'center',
          gap: 0.5,
          flexShrink: 0,
          maxWidth: { md: '40%' },
          textAlign: { md: 'right' },
          '& .MuiChip-root': { alignSelf: { xs: 'flex-start', md: 'flex-end' } },
        }}
      >
        {children}
      </Box>
    </Paper>
  );
}
