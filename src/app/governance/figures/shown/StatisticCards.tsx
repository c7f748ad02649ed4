/*
 * Draws indicators as a responsive grid of cards, up to three per row. The markup is a description
 * list, with the label as its term and the number and caption as two descriptions. A card without
 * a value shows a spinner in place of the number, so its label and caption are readable while
 * loading.
 */
import type { SvgIconComponent } from '@mui/icons-material';
import { Box, CircularProgress, Paper, Typography } from '@mui/material';
import type { StatusColor } from '../../../../form/statuses';
import { topBorderStyles } from './StatisticsPanel';

export interface StatisticCard {
  /**
   * Must be unique among the cards, as it is the React key.
   */
  label: string;
  /** Undefined while loading. */
  value: string | undefined;
  caption: string;
  icon: SvgIconComponent;
  /** Defaults to grey. */
  color?: StatusColor;
}

/** Cards with one number each, its name and an explanation. */
export function StatisticCards({ cards }: { cards: StatisticCard[] }) {
  // In each card the icon spans both rows of the first column, and the caption starts in the
  // second column below label and number. Only a missing value brings up the spinner; the dash
  // that stands for an error is text and is shown as such.
  return (
    <Box
      component="dl"
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: '1fr', sm: '1fr 1fr', lg: 'repeat(3, 1fr)' },
        gap: { xs: 1, sm: 2 },
        m: 0,
      }}
    >
      {cards.map(({ label, value, caption, icon: Icon, color }) => (
        <Paper
          key={label}
          variant="outlined"
          sx={{
            ...topBorderStyles(color ?? 'divider'),
            display: 'grid',
            gridTemplateColumns: 'auto 1fr auto',
            gridTemplateRows: 'auto 1fr',
            alignItems: 'center',
            columnGap: 1.5,
            px: 2,
            py: { xs: 1, sm: 1.5 },
          }}
        >
          <Icon
            aria-hidden
            color={color ?? 'action'}
            sx={{ gridRow: '1 / 3', alignSelf: 'start', mt: 0.5 }}
          />
          <Typography component="dt" variant="body2" sx={{ fontWeight: 700 }}>
            {label}
          </Typography>
          <Typography
            component="dd"
            variant="h5"
            sx={{ m: 0, fontWeight: 800, fontVariantNumeric: 'tabular-nums' }}
          >
            {value ?? <CircularProgress size={32} aria-label="Carregando..." sx={{ display: 'block' }} />}
          </Typography>
          <Typography
            component="dd"
            variant="caption"
            color="textSecondary"
            sx={{ gridColumn: '2 / 4', alignSelf: 'start', m: 0, lineHeight: 1.4 }}
          >
            {caption}
          </Typography>
        </Paper>
      ))}
    </Box>
  );
}
