import { Box } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { BrandedLoader } from './BrandedLoader';
import { QueryFailure } from './QueryFailure';

interface QueryContentProps<Data> {
  query: UseQueryResult<Data>;
  loadingText: string;
  children: (data: Data) => ReactNode;
}

/** What a query has to show: that it loads, why it failed, or its data. Only an answer can be an empty list. */
export function QueryContent<Data>({ query, loadingText, children }: QueryContentProps<Data>) {
  const { data, isError } = query;
  return (
    <>
      <QueryFailure query={query} sx={{ mb: 2 }} />
      {data === undefined && !isError && (
        <Box sx={{ display: 'grid', placeItems: 'center', py: 6 }}>
          <BrandedLoader message={loadingText} />
        </Box>
      )}
      {data !== undefined && children(data)}
    </>
  );
}
