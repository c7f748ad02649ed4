/*
 * Explains the map's colours with a dot and a label for each status segment, and its markers with
 * a text for screen readers. On narrow screens it gives way while a detail is open. From the `sm`
 * breakpoint up it stays visible.
 */
import { Box, Paper, Typography } from '@mui/material';
import { useId } from 'react';
import { phrase } from '../../../text/words/agreement';
import type { RoutineMapState } from './useRoutineMapState';

interface MapLegendProps {
  view: RoutineMapState;
  /** Distance from the map's lower edge in pixels, to stay above other panels. */
  bottom: number;
}

export function MapLegend({ view, bottom }: MapLegendProps) {
  // Without segments the paper is still rendered, as it carries the description, but it drops its
  // shadow so that no empty box shows.
  const { segments, words, isDetailOpen } = view;
  const explanationId = useId();
  return (
    <Paper
      role="group"
      aria-label="Legenda dos estados desta aba"
      aria-describedby={explanationId}
      elevation={segments.length > 0 ? 2 : 0}
      sx={{ ...LEGEND, bottom, display: { xs: isDetailOpen ? 'none' : 'flex', sm: 'flex' } }}
    >
      {segments.map(({ status, label, color }) => (
        <Typography key={status} variant="caption" sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}>
          <Box component="span" sx={{ width: 12, height: 12, borderRadius: '50%', bgcolor: color }} />
          {label}
        </Typography>
      ))}
      {/* description for screen readers only */}
      <span id={explanationId} hidden>
        O número representa pendências {phrase('nesta', words.target)}; marcador segmentado indica estados
        diferentes; cluster neutro representa quantidade de {words.targets}. Sua localização não é salva nem
        enviada ao Tovalin. O provedor dos mapas pode inferir a região exibida.
      </span>
    </Paper>
  );
}

/**
 * The padding belongs to the children and skips the hidden text, so a legend without segments
 * takes up no space. The 16 pixels are twice the left inset of 8, which leaves the same gap on the
 * right: on a map 360 pixels wide, the legend gets at most 344.
 */
const LEGEND = {
  position: 'absolute',
  left: 8,
  zIndex: 1,
  flexWrap: 'wrap',
  maxWidth: 'calc(100% - 16px)',
  '& > :not([hidden])': { py: 0.25, px: 1 },
  // lets the user drag the map through the legend
  pointerEvents: 'none',
} as const;
