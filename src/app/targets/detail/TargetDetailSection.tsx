/*
 * Renders a query's data through the children function, with a loader or a retryable warning in
 * its place until there is data. TargetAttachmentsPanel wraps only its list query in it, so the
 * rest of that panel doesn't depend on the result.
 */
import { Alert, Button } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { errorText } from '../../../client/errors';
import { BrandedLoader } from '../../core/widgets/loading/BrandedLoader';

interface TargetDetailSectionProps<Data> {
  query: UseQueryResult<Data>;
  loadingText: string;
  /** Shown before the reason of the error. */
  failureText: string;
  children: (data: Data) => ReactNode;
}

/** A section of the page, with its own loading state and error. */
export function TargetDetailSection<Data>(props: TargetDetailSectionProps<Data>) {
  const { query, loadingText, failureText, children } = props;
  const { data, isError, error, refetch } = query;
  // Compares with undefined because an empty list, zero or null is also a loaded result.
  if (data !== undefined) return children(data);
  if (!isError) return <BrandedLoader size={28} message={loadingText} />;
  const retry = (
    <Button color="inherit" size="small" onClick={() => refetch()} sx={{ whiteSpace: 'nowrap' }}>
      Tentar novamente
    </Button>
  );
  return (
    <Alert severity="warning" action={retry}>
      {failureText} {errorText(error)}
    </Alert>
  );
}
