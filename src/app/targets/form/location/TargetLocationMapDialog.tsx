import { Button, DialogActions, DialogContent, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { contractionDoOf } from '../../../../text/words/articles';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { TargetLocationMap } from './TargetLocationMap';
import type { PlacedTarget } from './targetPoint';

interface TargetLocationMapDialogProps {
  open: boolean;
  target: PlacedTarget;
  /** The Portal's word for a target, as it stands within a sentence. */
  targetLabel: string;
  onClose: () => void;
}

export function TargetLocationMapDialog({
  open,
  target,
  targetLabel,
  onClose,
}: TargetLocationMapDialogProps) {
  const isPhone = useMediaQuery<Theme>((theme) => theme.breakpoints.down('sm'));
  return (
    <BaseDialog open={open} onClose={onClose} fullWidth fullScreen={isPhone} maxWidth="md">
      <DialogTitleWithClose onClose={onClose}>
        Mapa {contractionDoOf(targetLabel)} {targetLabel}
      </DialogTitleWithClose>
      <DialogContent sx={{ display: 'flex', flexDirection: 'column' }}>
        <TargetLocationMap target={target} />
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Fechar</Button>
      </DialogActions>
    </BaseDialog>
  );
}
