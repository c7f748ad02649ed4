import { Alert, Stack } from '@mui/material';
import { MapSummary } from './panels/MapSummary';
import { SidePanel } from './panels/SidePanel';
import { RoutineMapCanvas } from './RoutineMapCanvas';
import { useMyPosition } from './useMyPosition';
import { useRoutineMap } from './useRoutineMap';
import type { RoutineMapViewProps } from './work/mapItems';

/** Map of the worker's list, lazily loaded together with the map library. */
export function RoutineMapView(props: RoutineMapViewProps) {
  const view = useRoutineMap(props);
  const position = useMyPosition(view.map, view.camera.centreOn);
  return (
    <Stack spacing={1} data-testid="routine-map-view">
      {position.warning && (
        <Alert severity="warning" onClose={position.closeWarning}>
          {position.warning}
        </Alert>
      )}
      {view.isCompact && <MapSummary view={view} />}
      <Stack direction="row" spacing={2} sx={{ alignItems: 'flex-end' }}>
        <RoutineMapCanvas view={view} position={position} />
        {!view.isCompact && <SidePanel view={view} />}
      </Stack>
    </Stack>
  );
}
