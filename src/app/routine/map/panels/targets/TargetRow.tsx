/*
 * Renders a target as a card that opens its details when pressed. One caption string holds the
 * code, the number of items and the shared mark, and is both displayed and read out as part of the
 * button's name.
 */
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import { Box, Card, CardActionArea, Typography } from '@mui/material';
import { inflect } from '../../../../../text/words/agreement';
import { formatOpenItemCount } from '../../markers/markerTexts';
import type { RoutineMapState } from '../../useRoutineMapState';
import type { MapTarget } from '../../work/mapTargets';
import { SELECTED_CARD_STYLE, TWO_LINE_CLAMP } from '../cardStyles';

interface TargetRowProps {
  view: RoutineMapState;
  target: MapTarget;
  /**
   * Passed to `openTarget`, so that the view knows whether the target was opened from a cluster's
   * list.
   */
  isFromCluster?: boolean;
}

export function TargetRow({ view, target, isFromCluster = false }: TargetRowProps) {
  const { id, nome, codigo_externo, items } = target;
  // Sharing is mentioned only in the team view, and a target without an entry in `assignees`
  // counts as 0.
  const isShared = view.isTeam && (view.assignees.get(id)?.length ?? 0) > 1;
  // An empty code and a `false` mark are dropped before joining, so two items without a code give
  // just "2 pendências", with no stray separator.
  const caption = [
    codigo_externo,
    formatOpenItemCount(items.length),
    isShared && inflect('Compartilhada', view.words.target),
  ]
    .filter(Boolean)
    .join(' · ');
  return (
    <Card
      variant="outlined"
      data-testid={`routine-map-target-${id}`}
      sx={view.selected?.id === id ? SELECTED_CARD_STYLE : undefined}
    >
      <CardActionArea
        aria-label={`Abrir ${view.words.target} ${nome}, ${caption}`}
        onClick={() => view.openTarget(target, isFromCluster)}
        sx={{ display: 'flex', gap: 1, minHeight: 48, px: 1.5, py: 1 }}
      >
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography variant="body2" sx={{ ...TWO_LINE_CLAMP, fontWeight: 650 }}>
            {nome}
          </Typography>
          <Typography variant="caption" color="textSecondary">
            {caption}
          </Typography>
        </Box>
        <ChevronRightIcon />
      </CardActionArea>
    </Card>
  );
}
