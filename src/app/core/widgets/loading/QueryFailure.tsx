import { Alert, type AlertProps, Button } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { errorText } from '../../../../client/errors';

interface QueryFailureProps extends Pick<AlertProps, 'sx'> {
  query: Pick<UseQueryResult<unknown>, 'isError' | 'error' | 'isFetching' | 'refetch'>;
  /** Where the screen knows better than the failure itself what people should read. */
  text?: string;
  retryText?: string;
}

/** Why a query failed, and the way to try it again; nothing while it hasn't. */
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
