import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import { Box, Card, CardActionArea, Typography } from '@mui/material';
import { inflect } from '../../../../../text/words/agreement';
import { pendingText } from '../../markers/markerTexts';
import type { RoutineMap } from '../../useRoutineMap';
import type { MapTarget } from '../../work/mapTargets';
import { CHOSEN_CARD, TWO_LINES } from '../cardLook';

interface TargetRowProps {
  view: RoutineMap;
  target: MapTarget;
  isFromCluster?: boolean;
}

export function TargetRow({ view, target, isFromCluster = false }: TargetRowProps) {
  const { id, nome, codigo_externo, items } = target;
  const isShared = view.isTeam && (view.assignees.get(id)?.length ?? 0) > 1;
  const caption = [
    codigo_externo,
    pendingText(items.length),
    isShared && inflect('Compartilhada', view.words.target),
  ]
    .filter(Boolean)
    .join(' · ');
  return (
    <Card
      variant="outlined"
      data-testid={`routine-map-target-${id}`}
      sx={view.selected?.id === id ? CHOSEN_CARD : undefined}
    >
      <CardActionArea
        aria-label={`Abrir ${view.words.target} ${nome}, ${caption}`}
        onClick={() => view.openTarget(target, isFromCluster)}
        sx={{ display: 'flex', gap: 1, minHeight: 48, px: 1.5, py: 1 }}
      >
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography variant="body2" sx={{ ...TWO_LINES, fontWeight: 650 }}>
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
