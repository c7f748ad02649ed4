/*
 * Brings the map's state and the user's position together and arranges the page around the canvas.
 * The compact layout has a count summary above the map, the wide one a side panel beside it. State
 * is created once here and passed down, so that canvas and panels work on the same map.
 */
import { Alert, Stack } from '@mui/material';
import { MapCountSummary } from './panels/MapCountSummary';
import { MapSidePanel } from './panels/MapSidePanel';
import { RoutineMapCanvas } from './RoutineMapCanvas';
import { useMyPosition } from './useMyPosition';
import { useRoutineMapState } from './useRoutineMapState';
import type { RoutineMapViewProps } from './work/mapItems';

/** Map of the worker's list, lazily loaded together with the map library. */
export function RoutineMapView(props: RoutineMapViewProps) {
  const view = useRoutineMapState(props);
  // Has to follow the map state, from which it takes the map and the camera's way of centring on a
  // place.
  const position = useMyPosition(view.map, view.camera.centreOn);
  return (
    <Stack spacing={1} data-testid="routine-map-view">
      {position.warning && (
        <Alert severity="warning" onClose={position.closeWarning}>
          {position.warning}
        </Alert>
      )}
      {view.isCompact && <MapCountSummary view={view} />}
      <Stack direction="row" spacing={2} sx={{ alignItems: 'flex-end' }}>
        <RoutineMapCanvas view={view} position={position} />
        {!view.isCompact && <MapSidePanel view={view} />}
      </Stack>
    </Stack>
  );
}
