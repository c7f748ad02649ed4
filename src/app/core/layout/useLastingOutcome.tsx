import { Button, DialogActions, DialogContent } from '@mui/material';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { SessionStore } from '../../../client/session/sessionStore';
import { useAuth } from '../session/authContext';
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
    const present = SessionStore.get()?.user;
    const isPortalChanged =
      present?.id === session?.user.id && present?.empresa_id !== session?.user.empresa_id;
    if (!outcome || !isPortalChanged) return;
    openLastingDialog((close) => (
      <BaseDialog open fullWidth maxWidth="lg" onClose={close}>
        <DialogTitleWithClose onClose={close}>
          {[title, session?.portal?.nome].filter(Boolean).join(' — ')}
        </DialogTitleWithClose>
        <DialogContent>{outcome}</DialogContent>
        <DialogActions>
          <Button onClick={close}>Fechar</Button>
        </DialogActions>
      </BaseDialog>
    ));
  });
  useEffect(() => () => keep(), []);
}
