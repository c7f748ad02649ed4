/*
 * Draws a vertical timeline as an ordered list, in which each entry has a dot, a title, a time and
 * free content. The entries don't know each other: each one except the last draws the line down to
 * its successor, so they must be direct siblings in one list.
 */
import { Box, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { formatCellValue } from '../../../text/cells';

interface TimelineEntryProps {
  title: string;
  /**
   * Goes unchanged into `dateTime` for machines, while the visible text is formatted.
   */
  occurredAt: string;
  /** Palette colour of the dot. */
  color?: string;
  children: ReactNode;
}

/** An event in a `Timeline`, connected to the next by a line. */
export function TimelineEntry({ title, occurredAt, color = 'grey.500', children }: TimelineEntryProps) {
  return (
    <Box component="li" sx={ENTRY}>
      <Box aria-hidden sx={{ ...DOT, bgcolor: color }} />
      <Typography sx={{ fontWeight: 700 }}>{title}</Typography>
      <Typography component="time" variant="caption" color="textSecondary" dateTime={occurredAt}>
        {formatCellValue(occurredAt, 'datetime')}
      </Typography>
      <Stack spacing={0.5} sx={{ alignItems: 'flex-start' }}>
        {children}
      </Stack>
    </Box>
  );
}

export function Timeline({ children }: { children: ReactNode }) {
  return (
    <Box component="ol" sx={{ listStyle: 'none', m: 0, p: 0 }}>
      {children}
    </Box>
  );
}

const DOT = { position: 'absolute', left: 0, top: 4, width: 16, height: 16, borderRadius: '50%' };

/**
 * The numbers depend on `DOT`: the dot ends at 4 + 16 = 20, where the line starts, and its centre
 * at 8 is that of the line, which is 2 wide from 7. The bottom of -4 reaches the next dot's top.
 */
const ENTRY = {
  position: 'relative',
  pl: 4,
  pb: 2,
  overflowWrap: 'anywhere',
  // lets chips wrap, as they may contain long texts
  '& .MuiChip-root': { height: 'auto', maxWidth: '100%' },
  '& .MuiChip-label': { whiteSpace: 'normal', py: 0.25 },
  '&:not(:last-of-type)::before': {
    content: '""',
    position: 'absolute',
    left: 7,
    top: 20,
    bottom: -4,
    width: 2,
    bgcolor: 'divider',
  },
};
