/*
 * Lists the servers of the catalogue and switches to the one that is clicked. The current server
 * is marked, and clicking it merely closes the dialog. Any other click runs the switch as a busy
 * action, which disables the list and the close button. A successful switch never ends that
 * action, while a failed one ends it and leaves a message, so that another attempt can be made.
 */
import CheckIcon from '@mui/icons-material/Check';
import PublicIcon from '@mui/icons-material/Public';
import ScienceIcon from '@mui/icons-material/Science';
import {
  Alert,
  Button,
  DialogActions,
  DialogContent,
  DialogTitle,
  List,
  ListItem,
  ListItemButton,
  ListItemIcon,
  ListItemText,
  Typography,
} from '@mui/material';
import { useState } from 'react';
import { getServerCatalogue } from '../../../boot/selectedServer';
import type { ServerEntry } from '../../../boot/serverCatalogue';
import {
  SERVER_SWITCH_BLOCK_MESSAGES,
  serverSwitchBlockCode,
  switchServer,
} from '../../../boot/serverSwitch';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';

/**
 * Switches the Android app to another server. The dialog doesn't close after a switch, as the whole page is replaced.
 */
export function EnvironmentDialog({ onClose }: { onClose: () => void }) {
  const { busy: isSwitching, run } = useBusyAction();
  const [error, setError] = useState('');
  // Passed as a function, so React calls it once, when the dialog mounts. The list and the
  // selected mark then stay the same for as long as the dialog is open, even during a switch.
  // Without a catalogue the list is empty.
  const [catalogue] = useState(getServerCatalogue);

  // Handles its own failures and therefore resolves after one, which ends the busy state and
  // enables the list again. The old message is cleared first, so it isn't shown beside the
  // progress text of a new attempt.
  async function switchToServer(server: ServerEntry) {
    setError('');
    try {
      await switchServer(server.id);
      // keeps the dialog busy until the page has been replaced
      await new Promise(() => {});
    } catch (failure) {
      // A recognised block has its own message, looked up by its code. Any other failure has no
      // code and gets the general text about the connection.
      const code = serverSwitchBlockCode(failure);
      setError(
        code
          ? SERVER_SWITCH_BLOCK_MESSAGES[code]
          : 'Não foi possível conectar ao ambiente. Sua escolha anterior e os dados locais foram preservados. Tente novamente.',
      );
    }
  }

  return (
    <BaseDialog open busy={isSwitching} tellsOfWait onClose={onClose} fullWidth maxWidth="xs">
      <DialogTitle>Selecionar ambiente</DialogTitle>
      <DialogContent>
        <List disablePadding>
          {catalogue?.servers.map((server) => {
            // Decides what a click does as well as how the row looks: a switch is never started
            // for the server already in use.
            const isSelected = server.id === catalogue.selected.id;
            // Everything that isn't production gets the test icon and the test description, so a
            // further kind of environment would be shown as a test one.
            const isProduction = server.environment === 'production';
            return (
              <ListItem key={server.id} disablePadding>
                <ListItemButton
                  component="button"
                  selected={isSelected}
                  aria-pressed={isSelected}
                  disabled={isSwitching}
                  onClick={() => (isSelected ? onClose() : run(() => switchToServer(server)))}
                  sx={{ borderRadius: 2 }}
                >
                  <ListItemIcon sx={{ minWidth: 44 }}>
                    {isProduction ? <PublicIcon color="primary" /> : <ScienceIcon color="warning" />}
                  </ListItemIcon>
                  <ListItemText
                    primary={server.name}
                    secondary={isProduction ? 'Ambiente principal' : 'Testes e homologação'}
                    sx={{ overflowWrap: 'anywhere' }}
                  />
                  {isSelected && <CheckIcon color="primary" />}
                </ListItemButton>
              </ListItem>
            );
          })}
        </List>
        <Typography variant="caption" color="textSecondary" component="p" sx={{ mt: 1.5 }}>
          A troca de ambiente exige novo login e conexão.
        </Typography>
        <Typography role="status" variant="body2" sx={{ mt: isSwitching ? 1.5 : 0 }}>
          {isSwitching && 'Conectando…'}
        </Typography>
        {error && (
          <Alert severity="error" sx={{ mt: 1.5 }}>
            {error}
          </Alert>
        )}
      </DialogContent>
      <DialogActions>
        <Button disabled={isSwitching} onClick={onClose}>
          Fechar
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
