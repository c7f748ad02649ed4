/*
 * Draws a row of vertical bars, one list item per day, in the order received. Each bar's height is
 * its share of the largest total, which largestTotal finds first, and the exact number and the
 * short date stand above and below it.
 */
import { Box, Typography } from '@mui/material';
import type { DayTotal } from '../../../../client/records/figures/dashboard';
import { formatDayAndMonth, formatNumber } from '../../figures/figureTexts';
import { largestTotal } from './largestTotal';

/** In pixels. Days without executions still get a visible bar. */
const BAR_HEIGHTS = { least: 10, largest: 110 };

/**
 * The date serves as the React key, so each day may occur only once.
 */
export function DailyTotalsChart({ days }: { days: DayTotal[] }) {
  if (days.length === 0) return <Typography variant="body2">Sem série recente para exibir.</Typography>;
  // Totals of 2, 4 and 0 give a largest of 4 and bars of 55, 110 and 10 pixels. If all totals are
  // 0, largest is 1 and each bar keeps the least height.
  const largest = largestTotal(days);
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
            {formatNumber(total)}
          </Typography>
          <Box
            style={{ height: Math.max(BAR_HEIGHTS.least, (total / largest) * BAR_HEIGHTS.largest) }}
            sx={{
              width: '80%',
              maxWidth: 44,
              my: 0.5,
              borderRadius: 1,
              bgcolor: total > 0 ? 'primary.main' : 'action.disabledBackground',
              transition: 'height 160ms',
            }}
          />
          <Typography variant="caption">{formatDayAndMonth(data)}</Typography>
        </Box>
      ))}
    </Box>
  );
}
