import { Alert } from '@mui/material';

/** Shown for question types of a newer server that this version doesn't know. */
export const UnsupportedQuestionAlert = () => (
  <Alert severity="info">Esta pergunta não pode ser respondida nesta versão do aplicativo.</Alert>
);
