/*
 * Tells the worker that the queue couldn't be read, as a warning with an unlock button if the
 * vault is locked and otherwise as an error with a retry button.
 */
import { Alert, Button } from '@mui/material';
import type { RoutineOfflineError } from '../../../offline/routine/routinePermission';

interface QueueReadFailureAlertProps {
  failure: RoutineOfflineError;
  /**
   * Runs for both buttons, so the parent's handler has to cover unlocking as well as reading
   * again.
   */
  onRetry: () => void;
}

export function QueueReadFailureAlert({ failure: { unlockRequired }, onRetry }: QueueReadFailureAlertProps) {
  return (
    <Alert
      severity={unlockRequired ? 'warning' : 'error'}
      action={
        <Button color="inherit" size="small" onClick={onRetry}>
          {unlockRequired ? 'Desbloquear dados locais' : 'Tentar novamente'}
        </Button>
      }
    >
      {unlockRequired
        ? 'Desbloqueie o cofre para abrir os dados locais.'
        : 'Não foi possível ler a fila neste aparelho. Os pacotes permanecem preservados.'}
    </Alert>
  );
}
