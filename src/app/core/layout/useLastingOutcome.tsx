import { Button, DialogActions, DialogContent } from '@mui/material';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { useAuth } from '../session/authContext';
import { hasSwitchedPortal } from '../session/hasSwitchedPortal';
import { BaseDialog } from '../widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../widgets/dialogs/DialogTitleWithClose';
import { openLastingDialog } from './LastingDialogs';

/**
 * For what is told only once, such as the rows that an import has refused. When another tab changes the Portal, the
 * screen that tells it goes: a dialog goes on telling it.
 */
export function useLastingOutcome(title: string, outcome: ReactNode): void {
  const { session } = useAuth();
  const keep = useEffectEvent(() => {
    if (!outcome || !hasSwitchedPortal(session?.user)) return;
    openLastingOutcome([title, session?.portal?.nome].filter(Boolean).join(' — '), outcome);
  });
  useEffect(() => () => keep(), []);
}

/** For whoever has gone on to something else by the time there is something to tell. */
export function openLastingOutcome(title: string, outcome: ReactNode): void {
  openLastingDialog((close) => (
    <BaseDialog open fullWidth maxWidth="lg" onClose={close}>
      <DialogTitleWithClose onClose={close}>{title}</DialogTitleWithClose>
      <DialogContent>{outcome}</DialogContent>
      <DialogActions>
        <Button onClick={close}>Fechar</Button>
      </DialogActions>
    </BaseDialog>
  ));
}
