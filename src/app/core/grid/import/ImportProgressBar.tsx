/*
 * Shows how far an import has got, as counts, a percentage and a bar.
 */
import { LinearProgress, Stack, Typography } from '@mui/material';
import type { ImportProgress } from '../../../../client/ndjson';
import { formatNumberPtBr } from '../../../../text/numbers';

export function ImportProgressBar({ progress: { current, total } }: { progress: ImportProgress }) {
  // A total of 0 counts as 1 to avoid a division by zero: 0 of 0 gives 0%, 1 of 3 gives 33%.
  const percent = Math.round((current / Math.max(1, total)) * 100);
  return (
    <div>
      <Stack direction="row" sx={{ justifyContent: 'space-between', mb: 0.5 }}>
        <Typography variant="body2">
          Importando... {formatNumberPtBr(current)} de {formatNumberPtBr(total)}
        </Typography>
        <Typography variant="body2">{percent}%</Typography>
      </Stack>
      <LinearProgress variant="determinate" value={percent} aria-label="Andamento da importação" />
    </div>
  );
}
