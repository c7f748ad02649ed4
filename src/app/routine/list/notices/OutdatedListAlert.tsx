import { Alert, Button } from '@mui/material';
import { ignorePressesBelowMessage } from '../../../core/presses/unseenContent';

/** Warns that the list could not be updated, so its rows may be outdated. */
export function OutdatedListAlert({ onRetry }: { onRetry: () => void }) {
  return (
    <Alert
      ref={ignorePressesBelowMessage}
      severity="warning"
      sx={{ mb: 2 }}
      action={
        <Button color="inherit" size="small" onClick={onRetry}>
          Tentar novamente
        </Button>
      }
    >
      Não foi possível atualizar agora. Os dados já carregados foram preservados.
    </Alert>
  );
}
