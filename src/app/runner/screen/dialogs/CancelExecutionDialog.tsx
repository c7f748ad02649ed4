import CancelOutlinedIcon from '@mui/icons-material/CancelOutlined';
import { Alert, Button, DialogActions, DialogContent, Stack, TextField } from '@mui/material';
import { useState } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { useNetworkUnavailable } from '../../../core/useNetworkUnavailable';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { ConnectionWait } from '../ConnectionWait';
import { useRunner, useRunnerState } from '../runnerContext';

const MIN_REASON_LENGTH = 3;

export function CancelExecutionDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { runner, words } = useRunner();
  const isActing = useRunnerState((state) => state.action !== null);
  const isWaiting = useNetworkUnavailable() && isActing;
  const [reason, setReason] = useState('');
  return (
    <BaseDialog open={open} busy={isActing} onClose={onClose} fullWidth maxWidth="xs">
      <DialogTitleWithClose onClose={onClose} disabled={isActing}>
        Cancelar {words.execution}
      </DialogTitleWithClose>
      <DialogContent>
        <Stack spacing={2}>
          <Alert severity="warning">
            Após cancelar {words.execution}, não será possível receber novas respostas nem reabrir o registro.
          </Alert>
          <TextField
            label="Motivo do cancelamento"
            required
            multiline
            minRows={3}
            autoFocus
            value={reason}
            onChange={(event) => setReason(event.target.value)}
            helperText="Obrigatório (mínimo de 3 caracteres)."
          />
          <ConnectionWait
            isWaiting={isWaiting}
            text={`Aguardando a conexão para cancelar ${phrase('a', words.execution)}.`}
          />
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button disabled={isActing} onClick={onClose}>
          Voltar
        </Button>
        <Button
          variant="contained"
          color="error"
          startIcon={<CancelOutlinedIcon />}
          loading={isActing}
          loadingPosition="start"
          disabled={reason.trim().length < MIN_REASON_LENGTH}
          onClick={() => runner.finishing.cancel(reason)}
        >
          Confirmar cancelamento
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
