/*
 * Draws a strip at the map's lower edge that counts the team's groups and, while expanded, holds
 * the list below it. Whether it is expanded is kept by the caller: the title and the arrow both
 * call `onToggle`, and the answer comes back as `isExpanded`. Collapsed, the list isn't rendered
 * at all, but the highlighted member's name and the button to clear it stay in reach.
 */
import ExpandLessIcon from '@mui/icons-material/ExpandLess';
import { Box, Button, ButtonBase, Chip, Paper, Stack, Typography } from '@mui/material';
import type { Ref } from 'react';
import { ActionButton } from '../../../../core/widgets/ActionButton';
import type { RoutineMapState } from '../../useRoutineMapState';
import { TeamList } from './TeamList';

interface PhoneTeamPanelProps {
  view: RoutineMapState;
  ref: Ref<HTMLDivElement>;
  isExpanded: boolean;
  onToggle: () => void;
}

/** Expandable list of the team at the lower edge of a phone's map. */
export function PhoneTeamPanel({ view, ref, isExpanded, onToggle }: PhoneTeamPanelProps) {
  // The clear button passes the highlighted member's own key, since toggling the same key again
  // ends the highlight.
  const { groups, highlighted } = view;
  return (
    <Paper ref={ref} elevation={4} data-testid="routine-map-mobile-team-panel" sx={PANEL}>
      <Stack direction="row" sx={{ alignItems: 'center', pr: 0.5 }}>
        <ButtonBase
          aria-expanded={isExpanded}
          data-testid="routine-map-mobile-team-toggle"
          onClick={onToggle}
          sx={{ flex: 1, minWidth: 0, minHeight: 48, gap: 1, px: 1.5, justifyContent: 'flex-start' }}
        >
          <Typography variant="subtitle2" sx={{ textAlign: 'left' }}>
            Equipe no mapa ({groups.length})
          </Typography>
          {highlighted && <Chip size="small" color="primary" label={highlighted.nome} sx={{ minWidth: 0 }} />}
        </ButtonBase>
        {highlighted && (
          <Button
            size="small"
            data-testid="routine-map-clear-subordinate"
            onClick={() => view.toggleHighlight(highlighted.key)}
            sx={{ whiteSpace: 'nowrap' }}
          >
            Toda a equipe
          </Button>
        )}
        <ActionButton
          label={isExpanded ? 'Recolher painel da equipe' : 'Expandir painel da equipe'}
          onClick={onToggle}
        >
          <ExpandLessIcon sx={{ transform: isExpanded ? 'rotate(180deg)' : 'none' }} />
        </ActionButton>
      </Stack>
      {isExpanded && (
        <Box data-testid="routine-map-mobile-team-body" sx={{ overflowY: 'auto', px: 1, pb: 1 }}>
          <TeamList view={view} />
        </Box>
      )}
    </Paper>
  );
}

/**
 * With `top` at auto the panel grows upwards from the lower edge. In a map 500px high on a screen
 * of 800px it stops at min(448, 436) = 436px; then the list scrolls below the fixed header row.
 */
const PANEL = {
  position: 'absolute',
  inset: 'auto 0 0',
  display: 'flex',
  flexDirection: 'column',
  maxHeight: 'min(56dvh, 100% - 64px)',
  zIndex: 1,
};
