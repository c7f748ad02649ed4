/*
 * Lists the statuses with their totals as horizontal bars, in the order received. Names and
 * colours fall back step by step, so a status that the front end does not know still gets a row.
 */
import { Box, Chip, LinearProgress, Typography } from '@mui/material';
import type { StatusTotal } from '../../../../client/records/figures/dashboard';
import { EXECUTION_STATUSES, getStatusLabel, type StatusDisplay } from '../../../../form/statuses';
import { formatNumber } from '../../figures/figureTexts';
import { largestTotal } from './largestTotal';

/**
 * The wider type allows a lookup with any string and makes the result possibly undefined, which
 * forces the code below to handle unknown statuses.
 */
const STATUS_LOOKS: Readonly<Partial<Record<string, StatusDisplay>>> = EXECUTION_STATUSES;

export function StatusChart({ rows, emptyText }: { rows: StatusTotal[]; emptyText: string }) {
  if (rows.length === 0) return <Typography variant="body2">{emptyText}</Typography>;
  // Bars are relative to the largest total, not to the sum: totals of 6 and 3 fill 100 and 50
  // percent.
  const largest = largestTotal(rows);
  return (
    <Box component="ul" sx={{ display: 'grid', gap: 1.25, m: 0, p: 0, listStyle: 'none' }}>
      {rows.map(({ status, label, total }) => {
        // When undefined, the chip takes its default look, but the bar needs an explicit
        // 'inherit', as LinearProgress would otherwise use the primary colour.
        const color = STATUS_LOOKS[status]?.color;
        return (
          <li key={status}>
            <Box sx={{ display: 'flex', justifyContent: 'space-between', alignItems: 'center', mb: 0.5 }}>
              <Chip
                size="small"
                variant="outlined"
                label={label || getStatusLabel(EXECUTION_STATUSES, status)}
                color={color}
              />
              <Typography variant="body2" sx={{ fontWeight: 700 }}>
                {formatNumber(total)}
              </Typography>
            </Box>
            <LinearProgress
              aria-hidden
              variant="determinate"
              value={(total / largest) * 100}
              color={color ?? 'inherit'}
              sx={{ height: 8, borderRadius: 4 }}
            />
          </li>
        );
      })}
    </Box>
  );
}
