import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { errorText } from '../../../../client/errors';
import { CenteredLoader } from './CenteredLoader';
import { QueryFailure } from './QueryFailure';

interface QueryContentProps<Data> {
  query: UseQueryResult<Data>;
  loadingText: string;
  /** Text before the reason of a failure. */
  failureText?: string;
  children: (data: Data) => ReactNode;
}

/** Shows a query's data, loading state or error, so that an error never looks like an empty list. */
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
