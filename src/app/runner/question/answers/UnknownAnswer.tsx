import { Alert } from '@mui/material';

/** A newer server asks in ways that this program doesn't know. */
export const UnknownAnswer = () => (
  <Alert severity="info">Esta pergunta não pode ser respondida nesta versão do aplicativo.</Alert>
);
