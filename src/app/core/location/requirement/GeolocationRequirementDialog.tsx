/*
 * Shows why a required position is missing and lets the worker fix the cause and check again. The
 * parent owns the block: the dialog is open as long as there is one, and closes only when the
 * parent sets it to null. The reason and phase select the standard texts, which the block can
 * override. Checking again goes through the recheck hook to the parent, and a refusal comes back
 * as a warning in the dialog.
 */
import LocationDisabledIcon from '@mui/icons-material/LocationDisabled';
import LocationOffIcon from '@mui/icons-material/LocationOff';
import SettingsIcon from '@mui/icons-material/Settings';
import { Alert, Button, DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { isInAndroidApp } from '../../../../boot/selectedServer';
import type { GeolocationStage } from '../../../../form/positions/geolocation';
import { ignoreSecondClick } from '../../presses/secondClicks';
import { BaseDialog } from '../../widgets/dialogs/BaseDialog';
import { openDeviceLocationSettings } from '../locationState';
import type { GeolocationRequirementReason, PermissionOptions } from './requirement';
import { locationDialogTexts } from './requirementTexts';
import { useGeolocationRecheck } from './useGeolocationRecheck';

/** The location problem because of which an execution can't be started or finished. */
export interface GeolocationRequirementBlock {
  /**
   * Decides the verb in the standard message: "iniciar" for START, otherwise "finalizar".
   */
  phase: GeolocationStage;
  reason: GeolocationRequirementReason;
  title?: string;
  /**
   * Replaces the standard message, for instance with the more precise one that
   * `checkGeolocationRequirement` returns.
   */
  message?: string;
  /** False if the worker can't fix the problem, so that checking again is pointless. */
  canRevalidate?: boolean;
  /** Tells the worker that answers and photos are saved. */
  preservesData?: boolean;
}

interface GeolocationRequirementDialogProps {
  block: GeolocationRequirementBlock | null;
  onClose: () => void;
  /** Checks the location again. Returns whether the execution can continue: if so, the parent sets `block` to null. */
  onRevalidate: (options: PermissionOptions) => Promise<boolean>;
}

/** Tells the worker which location setting to change before an execution can be started or finished. */
export function GeolocationRequirementDialog({ block, ...owner }: GeolocationRequirementDialogProps) {
  // The content is a component of its own so that its hook runs only while there is a block. Its
  // state is dropped when the block becomes null, so a later block starts without an old refusal.
  return block && <GeolocationDialogContent block={block} {...owner} />;
}

function GeolocationDialogContent({
  block,
  onClose,
  onRevalidate,
}: GeolocationRequirementDialogProps & { block: GeolocationRequirementBlock }) {
  // Only an explicit false hides the settings and check buttons, leaving "Entendi" as the single
  // action.
  const { phase, reason, title, message, canRevalidate = true, preservesData } = block;
  const { isChecking, refused, clearRefusal, checkAgain } = useGeolocationRecheck(
    onRevalidate,
    canRevalidate,
  );
  // `findCauseOfMissingPosition` gives this reason for every failure but a denied permission, so
  // it can also stand for a timeout or an insecure page.
  const isLocationOff = reason === 'LOCATION_DISABLED';
  const ReasonIcon = isLocationOff ? LocationOffIcon : LocationDisabledIcon;
  const texts = locationDialogTexts(reason, phase, isInAndroidApp());

  // The old refusal is cleared first, as it may no longer hold once the worker has been in the
  // settings. The promise needs no handler because `openDeviceLocationSettings` catches its own
  // failures.
  function openSettings() {
    clearRefusal();
    void openDeviceLocationSettings(isLocationOff ? 'location' : 'app');
  }

  return (
    <BaseDialog open onClose={onClose} maxWidth="xs" fullWidth data-testid="geolocation-requirement-dialog">
      <DialogTitle sx={{ display: 'flex', alignItems: 'center', gap: 1.5 }}>
        <ReasonIcon color="error" />
        {title ?? texts.title}
      </DialogTitle>
      <DialogContent sx={{ display: 'grid', gap: 2 }}>
        <DialogContentText>{message ?? texts.message}</DialogContentText>
        {preservesData && (
          <Alert severity="info">
            Suas respostas e mídias já preenchidas permanecem salvas com segurança.
          </Alert>
        )}
        {canRevalidate && refused && <Alert severity="warning">{texts[refused]}</Alert>}
      </DialogContent>
      <DialogActions disableSpacing onClickCapture={ignoreSecondClick} sx={{ flexWrap: 'wrap', gap: 1 }}>
        <Button onClick={onClose}>{canRevalidate ? 'Cancelar' : 'Entendi'}</Button>
        {canRevalidate && isInAndroidApp() && (
          <Button startIcon={<SettingsIcon />} onClick={openSettings} disabled={isChecking}>
            {texts.settings}
          </Button>
        )}
        {canRevalidate && (
          <Button variant="contained" onClick={checkAgain} disabled={isChecking}>
            {isChecking ? 'Verificando...' : 'Verificar novamente'}
          </Button>
        )}
      </DialogActions>
    </BaseDialog>
  );
}
