import { Alert } from '@mui/material';

/** Over what somebody has written for something that is gone by now, mostly by a colleague. */
export const DeletedElsewhere = () => (
  <Alert severity="warning" sx={{ mb: 2 }}>
    Este item já foi excluído. Copie o que ainda quiser usar: aqui não pode mais ser salvo.
  </Alert>
);
