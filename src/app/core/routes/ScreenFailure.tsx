import { Alert, Box, Button } from '@mui/material';

/** In place of a screen that broke or whose files could not be loaded, as after a new version came out. */
export function ScreenFailure() {
  return (
    <Box sx={{ display: 'grid', placeItems: 'center', minHeight: 240, p: 3 }}>
      <Alert
        severity="error"
        action={
          <Button color="inherit" size="small" onClick={() => window.location.reload()}>
            Recarregar
          </Button>
        }
      >
        Não foi possível abrir esta tela.
      </Alert>
    </Box>
  );
}
