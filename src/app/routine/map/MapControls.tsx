/*
 * Renders the column of buttons over the map and keeps no state of its own. What they show comes
 * from the map state and the position passed in, and clicks go back to the camera, the position or
 * the refresh callback. A button is disabled while its action is running or, for fitting the view,
 * while there are no targets.
 */
import FitScreenIcon from '@mui/icons-material/FitScreen';
import MyLocationIcon from '@mui/icons-material/MyLocation';
import RefreshIcon from '@mui/icons-material/Refresh';
import { CircularProgress, Paper } from '@mui/material';
import type { ReactNode } from 'react';
import { inflect, phrase } from '../../../text/words/agreement';
import { ActionButton } from '../../core/widgets/ActionButton';
import type { MyPosition } from './useMyPosition';
import type { RoutineMapState } from './useRoutineMapState';

/** Buttons over the map: show all targets, show my position, refresh. */
export function MapControls({ view, position }: { view: RoutineMapState; position: MyPosition }) {
  // This flag switches label, tooltip, spinner and the disabled state together, so a second
  // refresh can't be started from here during the first.
  const { isRefreshing } = view;
  const { Targets } = view.words;
  return (
    <Paper role="group" aria-label="Controles do mapa" elevation={2} sx={CONTROLS}>
      <ActionButton
        label={`Enquadrar ${phrase('todas as', Targets)}`}
        tooltip={`Enquadrar ${inflect('todas', Targets)}`}
        data-testid="routine-map-fit-all"
        disabled={view.targets.length === 0}
        onClick={view.camera.fitAll}
      >
        <FitScreenIcon />
      </ActionButton>
      <ActionButton
        label="Atualizar e mostrar minha localização"
        tooltip="Minha localização"
        disabled={position.isLocating}
        onClick={position.locate}
      >
        {renderSpinnerOrIcon(position.isLocating, <MyLocationIcon />)}
      </ActionButton>
      <ActionButton
        label={isRefreshing ? 'Sincronizando pendências' : 'Atualizar pendências'}
        tooltip={isRefreshing ? 'Sincronizando' : undefined}
        disabled={isRefreshing}
        onClick={view.onRefresh}
      >
        {renderSpinnerOrIcon(isRefreshing, <RefreshIcon />)}
      </ActionButton>
    </Paper>
  );
}

/**
 * The spinner is hidden from screen readers, as the button has a label of its own. Its 24 pixels
 * match the default size of the icons, so the button doesn't jump when they swap.
 */
const renderSpinnerOrIcon = (isBusy: boolean, icon: ReactNode) =>
  isBusy ? <CircularProgress size={24} aria-hidden /> : icon;

/**
 * The position refers to the nearest positioned ancestor, so the parent must be positioned, as the
 * frame in the map canvas is.
 */
const CONTROLS = {
  position: 'absolute',
  top: 10,
  right: 10,
  zIndex: 1,
  display: 'flex',
  flexDirection: 'column',
};
