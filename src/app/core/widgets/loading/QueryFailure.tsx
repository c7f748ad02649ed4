import { Alert, type AlertProps, Button } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { errorText } from '../../../../client/errors';

interface QueryFailureProps extends Pick<AlertProps, 'sx'> {
  query: Pick<UseQueryResult<unknown>, 'isError' | 'error' | 'isFetching' | 'refetch'>;
  /** Replaces the message of the error. */
  text?: string;
  retryText?: string;
}

/** Shows why a query has failed, with a retry button. Empty if it hasn't failed. */
export function QueryFailure({ query, text, retryText = 'Tentar novamente', sx }: QueryFailureProps) {
  const { isError, error, isFetching, refetch } = query;
  if (!isError) return null;
  return (
    <Alert
      severity="error"
      sx={sx}
      action={
        <Button
          color="inherit"
          size="small"
          loading={isFetching}
          onClick={() => refetch()}
          sx={{ whiteSpace: 'nowrap' }}
        >
          {retryText}
        </Button>
      }
    >
      {text ?? errorText(error)}
    </Alert>
  );
}
