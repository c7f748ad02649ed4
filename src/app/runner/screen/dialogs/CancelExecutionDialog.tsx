/*
 * Asks for a reason and cancels the execution. The parent decides whether the dialog is wanted,
 * but the runner's state can close it, once the execution is no longer open and no action is
 * running. The reason comes from what was typed here or, before any typing, from a cancellation
 * that is still recorded in the state. Confirming hands it to the runner, whose state then drives
 * the loading button, the locked close buttons and the waiting notice.
 */
import CancelOutlinedIcon from '@mui/icons-material/CancelOutlined';
import { Alert, Button, DialogActions, DialogContent, Stack, TextField } from '@mui/material';
import { useState } from 'react';
import { isOpenExecutionStatus } from '../../../../form/access/executionAccess';
import { phrase } from '../../../../text/words/agreement';
import { useNetworkUnavailable } from '../../../core/connection/useNetworkUnavailable';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { useIsTakingLong } from '../../../core/widgets/loading/useCancellableWork';
import { WaitNotice } from '../../../core/widgets/loading/WaitNotice';
import { useRunnerContext, useRunnerState } from '../runnerContext';

/**
 * Compared with the trimmed length, so "ab " counts as 2 and keeps the button disabled. The
 * field's helper text states the same number and has to change with it.
 */
const MIN_REASON_LENGTH = 3;

export function CancelExecutionDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { runner, words } = useRunnerContext();
  // True for any action of the runner, not just this cancellation. It also keeps the dialog open
  // if the status changes while the action is still running.
  const isActionRunning = useRunnerState((state) => state.action !== null);
  // closes if another user has ended the execution meanwhile
  const isOpen = useRunnerState(({ status }) => isActionRunning || isOpenExecutionStatus(status));
  // Offline, the waiting notice appears as soon as the action runs; online, only once it takes
  // long. The notice's text also depends on this.
  const isOffline = useNetworkUnavailable();
  const takesLong = useIsTakingLong(isActionRunning);
  // the reason of an unsent cancellation, perhaps from before the app was closed
  const wished = useRunnerState(({ ending }) => (ending?.kind === 'cancel' ? ending.reason : ''));
  // Null means that the field hasn't been touched. An emptied field is '' instead, which ?? lets
  // through, so the recorded reason doesn't come back while the worker is deleting it.
  const [typed, setTyped] = useState<string | null>(null);
  const reason = typed ?? wished;
  return (
    <BaseDialog open={open && isOpen} busy={isActionRunning} onClose={onClose} fullWidth maxWidth="xs">
      <DialogTitleWithClose onClose={onClose} disabled={isActionRunning}>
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
            onChange={(event) => setTyped(event.target.value)}
            helperText="Obrigatório (mínimo de 3 caracteres)."
          />
          <WaitNotice
            isWaiting={takesLong || (isOffline && isActionRunning)}
            text={`Aguardando ${isOffline ? 'a conexão' : 'o servidor'} para cancelar ${phrase('a', words.execution)}.`}
            onStop={() => runner.actions.stopWaitingForConnection()}
          />
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button disabled={isActionRunning} onClick={onClose}>
          Voltar
        </Button>
        <Button
          variant="contained"
          color="error"
          startIcon={<CancelOutlinedIcon />}
          loading={isActionRunning}
          loadingPosition="start"
          disabled={reason.trim().length < MIN_REASON_LENGTH}
          onClick={() => {
            // keeps the reason in the field in case the server refuses
            setTyped(reason);
            // Nothing here waits for the result: the dialog learns of the end through the action
            // and the status in the runner's state.
            void runner.finishing.cancelExecution(reason);
          }}
        >
          Confirmar cancelamento
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
