/*
 * Shows the offered version, the progress of a running update and its outcome in one dialog. It
 * keeps no state: everything displayed follows from the state passed in, and presses go back
 * through onUpdate and onClose. While an update is under way both buttons are disabled, and after
 * a failure the same button offers another attempt.
 */
import {
  Alert,
  Box,
  Button,
  DialogActions,
  DialogContent,
  DialogTitle,
  LinearProgress,
  Typography,
} from '@mui/material';
import type { AvailableUpdate } from '../../../native/applicationUpdates';
import { BaseDialog } from '../widgets/dialogs/BaseDialog';
import { UPDATE_STAGE_TEXTS } from './updateProcedure';
import type { UpdateState } from './updateState';

interface UpdateDialogProps {
  state: UpdateState;
  offer: AvailableUpdate;
  /**
   * Serves the first attempt as well as a retry, so it must be callable again after a failure.
   */
  onUpdate: () => void;
  onClose: () => void;
}

export function UpdateDialog({ state, offer, onUpdate, onClose }: UpdateDialogProps) {
  const { dialog, run, outcome } = state;
  // Every value except 'idle' locks the dialog, whereas progress is shown for 'running' alone. In
  // any further phase the buttons stay disabled without a progress bar.
  const busy = run !== 'idle';
  // The dialog stays mounted and is opened by the flag, which is true for the value 'update' only.
  return (
    <BaseDialog open={dialog === 'update'} busy={busy} tellsOfWait onClose={onClose}>
      <DialogTitle>Atualizar Tovalin</DialogTitle>
      <DialogContent>
        <Typography gutterBottom>
          Nova versão disponível: <strong>{offer.versionName}</strong>
        </Typography>
        <Typography>
          O aplicativo será atualizado para a versão mais recente. Antes da instalação, os dados pendentes
          serão sincronizados automaticamente.
        </Typography>
        <Box component="ul" sx={{ pl: 3 }}>
          <li>Suas respostas e fotos serão preservadas.</li>
          <li>Não é necessário finalizar tarefas em andamento.</li>
          <li>Você poderá continuar suas tarefas após a atualização.</li>
        </Box>
        {/* rendered even if empty: screen readers only announce changes of an existing element */}
        <div aria-live="polite">{run === 'running' && <UpdateProgress {...state} />}</div>
        {outcome && <Alert severity={outcome.hasFailed ? 'warning' : 'info'}>{outcome.text}</Alert>}
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose} disabled={busy}>
          Agora não
        </Button>
        <Button variant="contained" onClick={onUpdate} disabled={busy}>
          {outcome?.hasFailed ? 'Tentar novamente' : 'Atualizar agora'}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}

/**
 * Takes the two members it needs from the state that is spread into it.
 */
function UpdateProgress({ stage, percent }: Pick<UpdateState, 'stage' | 'percent'>) {
  const text = UPDATE_STAGE_TEXTS[stage];
  // Just the download has a known percentage. At 40 percent its text ends in "— 40%" and the bar
  // is filled to match; the other stages show a moving bar without a value.
  const isDownloading = stage === 'downloading';
  return (
    <>
      <Typography gutterBottom>{isDownloading ? `${text} — ${percent}%` : text}</Typography>
      <LinearProgress
        aria-label={text}
        variant={isDownloading ? 'determinate' : 'indeterminate'}
        value={isDownloading ? percent : undefined}
      />
    </>
  );
}
