import LocationDisabledIcon from '@mui/icons-material/LocationDisabled';
import LocationOffIcon from '@mui/icons-material/LocationOff';
import SettingsIcon from '@mui/icons-material/Settings';
import { Alert, Button, DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { isInAndroidApp } from '../../../../boot/selectedServer';
import type { GeolocationStage } from '../../../../form/positions/geolocation';
import { ignoreSecondClick } from '../../presses/secondClicks';
import { BaseDialog } from '../../widgets/dialogs/BaseDialog';
import { openDeviceLocationSettings } from '../locationState';
import type { GeolocationRequirementReason, PermissionManner } from './requirement';
import { dialogTexts } from './requirementTexts';
import { useRecheck } from './useRecheck';

/** What keeps an execution from being started or finished. */
export interface GeolocationRequirementBlock {
  phase: GeolocationStage;
  reason: GeolocationRequirementReason;
  title?: string;
  message?: string;
  /** False when nothing that the worker does can help any more. */
  canRevalidate?: boolean;
  /** Says that answers and photos are safe. */
  preservesData?: boolean;
}

interface GeolocationRequirementDialogProps {
  block: GeolocationRequirementBlock | null;
  onClose: () => void;
  /** Looks again, and returns whether the work can go on; then the owner drops the block. */
  onRevalidate: (manner: PermissionManner) => Promise<boolean>;
}

/** Leads the worker to what must be changed before an execution can be started or finished. */
export function GeolocationRequirementDialog({ block, ...owner }: GeolocationRequirementDialogProps) {
  return block && <RequirementDialog block={block} {...owner} />;
}

function RequirementDialog({
  block,
  onClose,
  onRevalidate,
}: GeolocationRequirementDialogProps & { block: GeolocationRequirementBlock }) {
  const { phase, reason, title, message, canRevalidate = true, preservesData } = block;
  const { isChecking, refused, forget, checkAgain } = useRecheck(onRevalidate, canRevalidate);
  const isLocationOff = reason === 'LOCATION_DISABLED';
  const ReasonIcon = isLocationOff ? LocationOffIcon : LocationDisabledIcon;
  const texts = dialogTexts(reason, phase, isInAndroidApp());

  function openSettings() {
    forget();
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
