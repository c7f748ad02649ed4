/*
 * Turns the state of one query into what a section shows: the children's content, a small loader,
 * or a warning with the reason and a button that fetches again. The data is tested before the
 * error, so content that was loaded once stays in place when a later refetch fails.
 */
import { Alert, Button } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { errorText } from '../../../client/errors';
import { BrandedLoader } from '../../core/widgets/loading/BrandedLoader';

interface SectionContentProps<Data> {
  query: UseQueryResult<Data>;
  loadingText: string;
  /** Before the reason. */
  failureText: string;
  children: (data: Data) => ReactNode;
}

/** One section of the page: when it can't be loaded, the others stand. */
export function SectionContent<Data>(props: SectionContentProps<Data>) {
  const { query, loadingText, failureText, children } = props;
  const { data, isError, error, refetch } = query;
  if (data !== undefined) return children(data);
  // Neither data nor an error means that the first result is still outstanding.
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
