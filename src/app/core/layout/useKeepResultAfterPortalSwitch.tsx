import { Button, DialogActions, DialogContent } from '@mui/material';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { useAuth } from '../session/authContext';
import { hasSwitchedPortal } from '../session/hasSwitchedPortal';
import { BaseDialog } from '../widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../widgets/dialogs/DialogTitleWithClose';
import { openPersistentDialog } from './PersistentDialogs';

/**
 * Moves a result to a dialog if a change of Portal in another tab closes its screen, as results such as the refused
 * rows of an import can't be shown again.
 */
export function useKeepResultAfterPortalSwitch(title: string, outcome: ReactNode): void {
  const { session } = useAuth();
  const moveToDialog = useEffectEvent(() => {
    if (!outcome || !hasSwitchedPortal(session?.user)) return;
    openResultDialog([title, session?.portal?.nome].filter(Boolean).join(' — '), outcome);
  });
  useEffect(() => () => moveToDialog(), []);
}

/** Shows a result in a dialog above all screens, for users who have left the screen where they started the work. */
export function openResultDialog(title: string, outcome: ReactNode): void {
  openPersistentDialog((close) => (
    <BaseDialog open fullWidth maxWidth="lg" onClose={close}>
      <DialogTitleWithClose onClose={close}>{title}</DialogTitleWithClose>
      <DialogContent>{outcome}</DialogContent>
      <DialogActions>
        <Button onClick={close}>Fechar</Button>
      </DialogActions>
    </BaseDialog>
  ));
}
