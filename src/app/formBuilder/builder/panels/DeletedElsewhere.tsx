import { Alert } from '@mui/material';

/** Over what somebody has written for something that a colleague has deleted meanwhile. */
export const DeletedElsewhere = () => (
  <Alert severity="warning" sx={{ mb: 2 }}>
    Outra pessoa excluiu este item. Copie o que ainda quiser usar: aqui não pode mais ser salvo.
  </Alert>
);
