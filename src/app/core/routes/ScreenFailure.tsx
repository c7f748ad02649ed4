import { Alert, Box, Button } from '@mui/material';
import { isRouteErrorResponse, Navigate, useRouteError } from 'react-router';

/** In place of a screen that broke or whose files could not be loaded, as after a new version came out. */
export function ScreenFailure() {
  const failure = useRouteError();
  // no route fits an address with a line break in it, not even the one for all unknown addresses
  if (isRouteErrorResponse(failure) && failure.status === 404) return <Navigate to="/" replace />;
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
