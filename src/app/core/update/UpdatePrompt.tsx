/*
 * Brings together the banner, the notice that an update is required and the update dialog, all
 * driven by useAppUpdate. The banner and the notice merely open the update dialog; the update
 * itself is requested from there. Both dialogs depend on the single value state.dialog, so they
 * can't be open at the same time.
 */
import {
  Alert,
  AlertTitle,
  Button,
  DialogActions,
  DialogContent,
  DialogTitle,
  Typography,
} from '@mui/material';
import type { AvailableUpdate } from '../../../native/applicationUpdates';
import { APP_BAR_HEIGHT } from '../layout/frameSizes';
import { ignorePressesBelowMessage } from '../presses/unseenContent';
import { LOW_WINDOW } from '../theme';
import { BaseDialog } from '../widgets/dialogs/BaseDialog';
import { UpdateDialog } from './UpdateDialog';
import { useAppUpdate } from './useAppUpdate';

export function UpdatePrompt({ offer }: { offer: AvailableUpdate }) {
  // The hook is called once here and its results are handed down, so all three parts see the same
  // state.
  const { state, dispatch, isPlace, requestUpdate } = useAppUpdate();
  const openUpdate = () => dispatch({ type: 'updateOpened' });
  // Shared by both dialogs, as closing means the same action for either.
  const close = () => dispatch({ type: 'dialogClosed' });

  // The banner depends on isPlace alone and can therefore be visible behind an open dialog.
  return (
    <>
      {isPlace && <UpdateBanner onUpdate={openUpdate} />}
      <UpdateRequiredDialog open={state.dialog === 'blocked'} onUpdate={openUpdate} onClose={close} />
      <UpdateDialog state={state} offer={offer} onUpdate={requestUpdate} onClose={close} />
    </>
  );
}

/**
 * Sticks below the app bar while the page scrolls. Under LOW_WINDOW the position becomes static,
 * so the banner scrolls away with the page, and top and zIndex no longer have an effect.
 */
function UpdateBanner({ onUpdate }: { onUpdate: () => void }) {
  return (
    <Alert
      ref={ignorePressesBelowMessage}
      severity="error"
      sx={{
        position: 'sticky',
        top: APP_BAR_HEIGHT.xs,
        // above the scrolled page, but below the menus of the app bar
        zIndex: 'appBar',
        borderRadius: 0,
        [LOW_WINDOW]: { position: 'static' },
      }}
    >
      <AlertTitle>Atualização obrigatória</AlertTitle>
      Uma nova versão do Tovalin está disponível. Atualize o aplicativo para iniciar novas tarefas.
      <Button variant="contained" color="error" onClick={onUpdate} sx={{ display: 'flex', mt: 1 }}>
        Atualizar aplicativo
      </Button>
    </Alert>
  );
}

interface UpdateRequiredDialogProps {
  open: boolean;
  /**
   * Leads on to the update dialog; it doesn't start the update.
   */
  onUpdate: () => void;
  onClose: () => void;
}

/**
 * Has no busy state, unlike the update dialog, because nothing runs while it is open. "Voltar" and
 * the dialog's own closing share one handler.
 */
function UpdateRequiredDialog({ open, onUpdate, onClose }: UpdateRequiredDialogProps) {
  return (
    <BaseDialog open={open} onClose={onClose}>
      <DialogTitle>Atualização necessária</DialogTitle>
      <DialogContent>
        <Typography gutterBottom>
          Para iniciar uma nova tarefa, é necessário atualizar o aplicativo Tovalin.
        </Typography>
        <Typography>Suas tarefas em andamento e os dados já registrados serão preservados.</Typography>
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Voltar</Button>
        <Button variant="contained" onClick={onUpdate}>
          Atualizar aplicativo
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
