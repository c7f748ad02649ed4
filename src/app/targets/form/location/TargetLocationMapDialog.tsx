/*
 * Wraps the map of a target in a dialog that fills the screen on phones. It holds no state: the
 * parent decides whether it is open and passes the target to show.
 */
import { Button, DialogActions, DialogContent } from '@mui/material';
import { phrase } from '../../../../text/words/agreement';
import { useIsPhoneWidth } from '../../../core/layout/useIsPhoneWidth';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { TargetLocationMap } from './TargetLocationMap';
import type { PlacedTarget } from './targetPoint';

interface TargetLocationMapDialogProps {
  open: boolean;
  target: PlacedTarget;
  /** The Portal's word for a target, as written within a sentence. */
  targetLabel: string;
  /**
   * Called by the title's close button, the button at the bottom and the dialog itself, so the
   * parent can't tell them apart.
   */
  onClose: () => void;
}

export function TargetLocationMapDialog({
  open,
  target,
  targetLabel,
  onClose,
}: TargetLocationMapDialogProps) {
  const isPhone = useIsPhoneWidth();
  // The content is a flex column because the map's section has `flex: 1` and would otherwise not
  // stretch to the height of a full-screen dialog.
  return (
    <BaseDialog open={open} onClose={onClose} fullWidth fullScreen={isPhone} maxWidth="md">
      <DialogTitleWithClose onClose={onClose}>Mapa {phrase('da', targetLabel)}</DialogTitleWithClose>
      <DialogContent sx={{ display: 'flex', flexDirection: 'column' }}>
        <TargetLocationMap target={target} />
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Fechar</Button>
      </DialogActions>
    </BaseDialog>
  );
}
