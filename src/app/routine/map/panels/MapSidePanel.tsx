/*
 * Renders the desktop panel and decides what it shows. Open details come first, then the team list
 * in the team view, and otherwise the list of targets. Closing the details therefore leads back to
 * whichever list fits the view, without any state kept here.
 */
import { Box, Button, Stack, Typography } from '@mui/material';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { RoutineMapState } from '../useRoutineMapState';
import { MapDetailContent, MapPanelHeading } from './MapDetailContent';
import { TargetList } from './targets/TargetList';
import { TeamList } from './team/TeamList';
import { useFocusOpenedDetails } from './useFocusOpenedDetails';

/** Panel beside the map on desktops: lists targets or team members, or shows the selected target. */
export function MapSidePanel({ view }: { view: RoutineMapState }) {
  // The ref belongs to the whole panel, which stays mounted while its content changes, so focus
  // can move to it when `openedKey` changes. The `tabIndex` of -1 makes that possible without a
  // tab stop.
  const panel = useFocusOpenedDetails(view.openedKey, '');
  return (
    <Box
      ref={panel}
      tabIndex={-1}
      component="section"
      aria-label={`${view.words.Targets} no mapa`}
      data-testid="routine-map-side-panel"
      sx={PANEL}
    >
      {view.isDetailOpen ? (
        <MapDetailContent view={view} />
      ) : view.isTeam ? (
        <TeamPanelContent view={view} />
      ) : (
        <TargetsPanelContent view={view} />
      )}
    </Box>
  );
}

/**
 * The fixed height makes long content scroll inside the panel, and `flexShrink: 0` keeps its width
 * when the map beside it needs room.
 */
const PANEL = {
  width: 340,
  flexShrink: 0,
  height: 520,
  overflowY: 'auto',
  p: 1.5,
  border: 1,
  borderColor: 'divider',
  borderRadius: 1,
  bgcolor: 'background.paper',
};

/**
 * The button to show everyone appears only while a member is highlighted. It passes that member's
 * own key to the toggle, which switches the highlight off.
 */
function TeamPanelContent({ view }: { view: RoutineMapState }) {
  const { groups, highlighted } = view;
  return (
    <Stack spacing={1} data-testid="routine-map-target-list">
      <Stack direction="row" sx={{ justifyContent: 'space-between', alignItems: 'center' }}>
        <MapPanelHeading>{`Equipe no mapa (${groups.length})`}</MapPanelHeading>
        {highlighted && (
          <Button
            size="small"
            data-testid="routine-map-clear-subordinate"
            onClick={() => view.toggleHighlight(highlighted.key)}
          >
            Mostrar todos
          </Button>
        )}
      </Stack>
      <TeamList view={view} />
    </Stack>
  );
}

/**
 * The heading counts the same array that is listed, so it reads 0 when the message about missing
 * coordinates replaces the list.
 */
function TargetsPanelContent({ view }: { view: RoutineMapState }) {
  const { words, sortedTargets } = view;
  return (
    <Stack spacing={1} data-testid="routine-map-target-list">
      <MapPanelHeading>{`${words.Targets} no mapa (${sortedTargets.length})`}</MapPanelHeading>
      {sortedTargets.length > 0 ? (
        <TargetList
          view={view}
          label={`${words.Targets} ${inflect('posicionadas', words.Targets)} no mapa`}
          targets={sortedTargets}
        />
      ) : (
        <Typography variant="body2">{phrase('Nenhuma', words.target)} com coordenadas nesta fila.</Typography>
      )}
    </Stack>
  );
}
