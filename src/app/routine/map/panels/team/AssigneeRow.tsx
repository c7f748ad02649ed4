/*
 * Renders a team member as a card with two separate controls: one unfolds the member's targets,
 * the other highlights the member on the map. Both states live in the view and are found by the
 * group's key, so the card itself holds none. The unfolded part reuses `TargetList` and adds a
 * notice for work that has no location.
 */
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Box, ButtonBase, Card, Chip, Stack, Typography } from '@mui/material';
import { countText } from '../../../../../text/numbers';
import { phrase } from '../../../../../text/words/agreement';
import type { RoutineMapState } from '../../useRoutineMapState';
import type { MapAssigneeGroup } from '../../work/mapAssignees';
import { SELECTED_CARD_STYLE } from '../cardStyles';
import { MissingLocationNotice } from '../targets/MissingLocationNotice';
import { TargetList } from '../targets/TargetList';

/** A team member with counts and targets, and a button that shows only their targets on the map. */
export function AssigneeRow({ view, group }: { view: RoutineMapState; group: MapAssigneeGroup }) {
  const { key, nome } = group;
  // The view holds one highlighted member at most, but a list of expanded keys, so several cards
  // can be open while one is highlighted. Either state can change without the other.
  const isHighlighted = view.highlighted?.key === key;
  const isExpanded = view.expandedKeys.includes(key);
  // Computed once, because the same text is displayed and read out in the button's accessible
  // name.
  const counts = assigneeCountsText(view, group);
  // The two buttons are siblings, as HTML doesn't allow one button inside another. Each tells
  // screen readers its state, through `aria-expanded` or `aria-pressed`.
  return (
    <Card
      variant="outlined"
      data-testid={`routine-map-subordinate-${key}`}
      sx={isHighlighted ? SELECTED_CARD_STYLE : undefined}
    >
      <Stack direction="row" sx={{ alignItems: 'center' }}>
        <ButtonBase
          aria-expanded={isExpanded}
          aria-label={`${nome}, ${counts}`}
          onClick={() => view.toggleAssignee(key)}
          sx={{
            flex: 1,
            minWidth: 0,
            gap: 1,
            px: 1.5,
            py: 1,
            justifyContent: 'flex-start',
            textAlign: 'left',
          }}
        >
          <ExpandMoreIcon sx={{ transform: isExpanded ? 'rotate(180deg)' : 'none' }} />
          <Box sx={{ minWidth: 0 }}>
            <Typography variant="body2" sx={{ fontWeight: 650, overflowWrap: 'anywhere' }}>
              {nome}
            </Typography>
            <Typography
              variant="caption"
              color="textSecondary"
              data-testid={`routine-map-subordinate-counts-${key}`}
            >
              {counts}
            </Typography>
          </Box>
        </ButtonBase>
        <Chip
          size="small"
          color="primary"
          variant={isHighlighted ? 'filled' : 'outlined'}
          label={isHighlighted ? 'Destacado' : 'Destacar'}
          aria-label={`${isHighlighted ? 'Destacado' : 'Destacar'}: ${nome}`}
          aria-pressed={isHighlighted}
          data-testid={`routine-map-subordinate-filter-${key}`}
          onClick={() => view.toggleHighlight(key)}
          sx={{ mr: 1 }}
        />
      </Stack>
      {isExpanded && <AssigneeTargets view={view} group={group} />}
    </Card>
  );
}

function assigneeCountsText({ words }: RoutineMapState, group: MapAssigneeGroup): string {
  const { targetCount, activityCount, missingLocationCount } = group;
  // With no missing locations the last entry is `false` and gets filtered out, so the text ends
  // after the activities. With 2 it ends in "2 sem local".
  return [
    countText(targetCount, words.Target, words.Targets),
    countText(activityCount, 'atividade', 'atividades'),
    missingLocationCount > 0 && `${missingLocationCount} sem local`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/**
 * The list and the notice don't exclude each other. A member whose work all lacks a location gets
 * the message about missing coordinates followed by the notice, and one with some of each gets the
 * list followed by the notice.
 */
function AssigneeTargets({ view, group }: { view: RoutineMapState; group: MapAssigneeGroup }) {
  const { nome, targets, missingLocationCount } = group;
  return (
    <Stack spacing={1} sx={{ px: 1, pb: 1 }}>
      {targets.length > 0 ? (
        <TargetList view={view} label={`${view.words.Targets} de ${nome}`} targets={targets} />
      ) : (
        <Typography variant="body2">
          {phrase('Nenhuma', view.words.target)} com coordenadas para {nome}.
        </Typography>
      )}
      {missingLocationCount > 0 && (
        <MissingLocationNotice
          text={`${missingLocationCount} sem geolocalização`}
          onShowList={view.onShowList}
        />
      )}
    </Stack>
  );
}
