import { Alert, Box, Button } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { errorText } from '../../../client/errors';
import { BrandedLoader } from './BrandedLoader';

interface QueryContentProps<Data> {
  query: UseQueryResult<Data>;
  loadingText: string;
  children: (data: Data) => ReactNode;
}

/** What a query has to show: that it loads, why it failed, or its data. Only an answer can be an empty list. */
export function QueryContent<Data>({ query, loadingText, children }: QueryContentProps<Data>) {
  const { data, isError, error, isFetching, refetch } = query;
  return (
    <>
      {isError && (
        <Alert
          severity="error"
          sx={{ mb: 2 }}
          action={
            <Button
              color="inherit"
              size="small"
              loading={isFetching}
              onClick={() => refetch()}
              sx={{ whiteSpace: 'nowrap' }}
            >
              Tentar novamente
            </Button>
          }
        >
          {errorText(error)}
        </Alert>
      )}
      {data === undefined && !isError && (
        <Box sx={{ display: 'grid', placeItems: 'center', py: 6 }}>
          <BrandedLoader message={loadingText} />
        </Box>
      )}
      {data !== undefined && children(data)}
    </>
  );
}
