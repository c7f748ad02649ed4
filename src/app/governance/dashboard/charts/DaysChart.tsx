/*
 * Turns a series of daily totals into bars that stand on a common baseline, scaled by the result
 * of largestOf. An empty series gets a sentence instead, and a day with a total of 0 gets a grey
 * bar of the least height.
 */
import { Box, Typography } from '@mui/material';
import type { DayTotal } from '../../../../client/records/figures/dashboard';
import { dayMonthText, wholeText } from '../../figures/figureTexts';
import { largestOf } from './largest';

/** In pixels. Days without executions still get a visible bar. */
const HEIGHTS = { least: 10, largest: 110 };

/**
 * Shows the days in the order given, without sorting them or filling gaps. Dates must differ, as
 * they are the keys of the list items.
 */
export function DaysChart({ days }: { days: DayTotal[] }) {
  if (days.length === 0) return <Typography variant="body2">Sem série recente para exibir.</Typography>;
  // With totals of 1 and 50, the first bar would be 2.2 pixels high, so the least height of 10
  // replaces it, while the second gets the full 110.
  const largest = largestOf(days);
  return (
    <Box
      component="ol"
      sx={{
        display: 'flex',
        alignItems: 'flex-end',
        overflowX: 'auto',
        m: 0,
        p: 0,
        listStyle: 'none',
      }}
    >
      {days.map(({ data, total }) => (
        <Box
          component="li"
          key={data}
          sx={{
            // narrow enough to show all seven days on a phone
            flex: { xs: '1 0 40px', sm: '1 0 58px' },
            display: 'flex',
            flexDirection: 'column',
            alignItems: 'center',
          }}
        >
          <Typography variant="body2" sx={{ fontWeight: 700 }}>
            {wholeText(total)}
          </Typography>
          <Box
            style={{ height: Math.max(HEIGHTS.least, (total / largest) * HEIGHTS.largest) }}
            sx={{
              width: '80%',
              maxWidth: 44,
              my: 0.5,
              borderRadius: 1,
              bgcolor: total > 0 ? 'primary.main' : 'action.disabledBackground',
              transition: 'height 160ms',
            }}
          />
          <Typography variant="caption">{dayMonthText(data)}</Typography>
        </Box>
      ))}
    </Box>
  );
}
