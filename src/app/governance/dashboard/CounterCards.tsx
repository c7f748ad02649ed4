/*
 * Shows the dashboard's counters as a grid of cards, each with a number and a link to the matching
 * list. On a click, the card's filters are handed over before the link navigates, so the list can
 * open with them. The layout follows the width of the surrounding container, not of the window:
 * wide ones get a single row, narrow ones a grid of six columns. Subgrids line up the parts of
 * neighbouring cards.
 */
import AssignmentTurnedInIcon from '@mui/icons-material/AssignmentTurnedInOutlined';
import PendingActionsIcon from '@mui/icons-material/PendingActionsOutlined';
import PlaceIcon from '@mui/icons-material/PlaceOutlined';
import PlayCircleIcon from '@mui/icons-material/PlayCircleOutlined';
import RateReviewIcon from '@mui/icons-material/RateReviewOutlined';
import { Box, Button, Paper, Typography } from '@mui/material';
import { Link } from 'react-router';
import type { DashboardCounter } from '../../../client/records/figures/dashboard';
import { usePrepareFilteredListLink } from '../../core/grid/address/useInitialUrlParams';
import { formatNumber } from '../figures/figureTexts';
import { topBorderStyles } from '../figures/shown/StatisticsPanel';
import type { HomeDashboardCard } from './dashboardCards';

/**
 * A new counter doesn't compile until it has an icon here. All icons have the same component type,
 * so that of one of them stands for the rest.
 */
const ICONS: Readonly<Record<DashboardCounter, typeof PlaceIcon>> = {
  execucoesPendentes: PendingActionsIcon,
  execucoesEmAndamento: PlayCircleIcon,
  execucoesFinalizadas: AssignmentTurnedInIcon,
  revisoesPendentes: RateReviewIcon,
  alvosAtivos: PlaceIcon,
};

/** Breaks long words, as a Portal's own vocabulary may be wider than a card on a phone. */
const BREAK_WORDS = { hyphens: 'auto', overflowWrap: 'anywhere' };

/**
 * Relies on the naming of the keys: the three execution counters begin with "execucoes", whereas
 * "revisoesPendentes" and "alvosAtivos" don't. Only the key is required, so the loop below can
 * pass it without the whole card.
 */
const isExecutionCounter = ({ key }: Pick<HomeDashboardCard, 'key'>) => key.startsWith('execucoes');

/** Counters that each link to a list of exactly the rows they count. */
export function CounterCards({ cards }: { cards: (HomeDashboardCard & { value: number })[] }) {
  // Called in the link's `onClick`, which React Router runs before it navigates. Cards without a
  // `list` simply follow their path.
  const handOver = usePrepareFilteredListLink();
  return (
    <Box
      sx={{
        display: 'grid',
        columnGap: { xs: 1, sm: 2 },
        mb: { xs: -1, '@md': 0 },
        gridTemplateColumns: {
          xs: 'repeat(6, minmax(0, 1fr))',
          '@md': `repeat(${cards.length}, minmax(0, 1fr))`,
        },
      }}
    >
      {cards.map(({ key, label, value, caption, color, action, path, list }) => {
        // Capitalised because JSX would take a lower-case name for an HTML element.
        const Icon = ICONS[key];
        // phones show the cards in two rows: executions first, then the others
        const cardsInRow = cards.filter((card) => isExecutionCounter(card) === isExecutionCounter({ key }));
        // In narrow containers a card's width is six columns divided by the cards in its row:
        // three execution cards span 2 each, two others span 3, and a single card spans 6. The
        // count includes the card itself, so it is never zero. Only 1, 2, 3 or 6 cards per row
        // give a whole span; a fourth execution counter would give 1.5, which is invalid CSS. The
        // card spans four grid rows, one each for heading, number, caption and button, so a fifth
        // child would need another row.
        return (
          <Paper
            key={key}
            role="group"
            aria-label={label}
            variant="outlined"
            sx={{
              ...topBorderStyles(color),
              position: 'relative',
              // aligns the numbers of all cards, even if some labels need more lines
              display: 'grid',
              gridRow: 'span 4',
              gridTemplateRows: 'subgrid',
              gridColumn: { xs: `span ${6 / cardsInRow.length}`, '@md': 'auto' },
              mb: { xs: 1, '@md': 0 },
              px: { xs: 1.25, sm: 2 },
              pt: { xs: 1, sm: 1.5 },
              pb: 0.5,
              '&:hover': { borderColor: `${color}.main` },
            }}
          >
            <Box sx={{ display: 'flex', justifyContent: 'space-between', gap: 0.5 }}>
              <Typography variant="body2" sx={{ ...BREAK_WORDS, fontWeight: 700, lineHeight: 1.3 }}>
                {label}
              </Typography>
              <Icon aria-hidden color={color} sx={{ display: { xs: 'none', sm: 'block' } }} />
            </Box>
            <Typography
              variant="h4"
              component="p"
              sx={{ fontWeight: 800, fontSize: { xs: '1.5rem', sm: '2.125rem' } }}
            >
              {formatNumber(value)}
            </Typography>
            <Typography
              variant="caption"
              color="textSecondary"
              sx={{ display: { xs: 'none', sm: 'block' }, lineHeight: 1.4 }}
            >
              {caption}
            </Typography>
            <Button
              component={Link}
              to={path}
              onClick={() => list && handOver(list)}
              size="small"
              aria-label={`${action}: ${label}`}
              sx={{
                ...BREAK_WORDS,
                justifySelf: 'start',
                mx: -0.625,
                justifyContent: 'flex-start',
                // makes the whole card clickable: the `::after` element covers it
                position: 'static',
                '&::after': { content: '""', position: 'absolute', inset: 0 },
              }}
            >
              {action}
            </Button>
          </Paper>
        );
      })}
    </Box>
  );
}
