import { Alert, Box, Button } from '@mui/material';
import { isRouteErrorResponse, Navigate, useRouteError } from 'react-router';

/** Replaces a screen that crashed or whose files couldn't be loaded, as after the release of a new version. */
export function ScreenFailure() {
  const failure = useRouteError();
  // no route matches an address with a line break, not even the one for unknown addresses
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
