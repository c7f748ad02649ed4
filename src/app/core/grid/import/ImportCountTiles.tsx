import { Box, Paper, Typography } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';

/** Counts of an import's preview or result, each in a box with its label. */
export function ImportCountTiles({ tiles }: { tiles: [label: string, count: number][] }) {
  return (
    <Box sx={{ display: 'grid', gap: 1, gridTemplateColumns: 'repeat(auto-fit, minmax(128px, 1fr))' }}>
      {tiles.map(([label, count]) => (
        <Paper key={label} variant="outlined" sx={{ px: 1.5, py: 1 }}>
          <Typography variant="caption" color="textSecondary">
            {label}
          </Typography>
          <Typography variant="h6" component="p">
            {formatNumberPtBr(count)}
          </Typography>
        </Paper>
      ))}
    </Box>
  );
}
