import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { errorText } from '../../../../client/errors';
import { CenteredLoader } from './CenteredLoader';
import { QueryFailure } from './QueryFailure';

interface QueryContentProps<Data> {
  query: UseQueryResult<Data>;
  loadingText: string;
  /** Said before the reason of a failure. */
  failureText?: string;
  children: (data: Data) => ReactNode;
}

/** What a query has to show: that it loads, why it failed, or its data. Only a response can be an empty list. */
export function QueryContent<Data>({ query, loadingText, failureText, children }: QueryContentProps<Data>) {
  const { data, isError, error } = query;
  return (
    <>
      <QueryFailure query={query} text={failureText && `${failureText} ${errorText(error)}`} sx={{ mb: 2 }} />
      {data === undefined && !isError && <CenteredLoader message={loadingText} />}
      {data !== undefined && children(data)}
    </>
  );
}
