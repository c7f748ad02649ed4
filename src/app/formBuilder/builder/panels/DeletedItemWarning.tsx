import { Alert } from '@mui/material';

/** Warning above unsaved edits of an item that has been deleted, usually by a colleague. */
export const DeletedItemWarning = () => (
  <Alert severity="warning" sx={{ mb: 2 }}>
    Este item já foi excluído. Copie o que ainda quiser usar: aqui não pode mais ser salvo.
  </Alert>
);
