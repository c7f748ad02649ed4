/*
 * Lays out labelled counts in as many equal columns of at least 128 px as the width allows.
 */
import { Box, Paper, Typography } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';

/** The counts of a preview or a result, each under its name. */
export function ImportTiles({ tiles }: { tiles: [label: string, count: number][] }) {
  // The labels are also the React keys, so two tiles of the same list must not share one.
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
