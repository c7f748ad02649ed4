/*
 * Offers two icon buttons for switching between list and map, with the choice held by the parent.
 */
import MapOutlinedIcon from '@mui/icons-material/MapOutlined';
import ViewListIcon from '@mui/icons-material/ViewList';
import { ToggleButton, ToggleButtonGroup } from '@mui/material';
import type { RoutineView } from '../../../../form/executionLists/routineParameters';

interface ListMapToggleProps {
  view: RoutineView;
  /**
   * Gets the newly chosen view and is not called when the selected button is tapped again, so one
   * of the two views stays in force.
   */
  onChange: (view: RoutineView) => void;
}

export function ListMapToggle({ view, onChange }: ListMapToggleProps) {
  return (
    <ToggleButtonGroup
      exclusive
      size="small"
      aria-label="Visualização da rotina"
      value={view}
      // null means a tap on the selected button, which stays selected
      onChange={(_event, chosen: RoutineView | null) => chosen && onChange(chosen)}
    >
      <ToggleButton value="lista" aria-label="Visualizar em lista">
        <ViewListIcon />
      </ToggleButton>
      <ToggleButton value="mapa" aria-label="Visualizar em mapa">
        <MapOutlinedIcon />
      </ToggleButton>
    </ToggleButtonGroup>
  );
}
