import { Alert } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { formatCellValue } from '../../../../text/cells';

interface StatisticsFailureProps {
  queries: UseQueryResult<unknown>[];
  /** Shown if any of the queries has failed. */
  text: string;
}

/** Error message that also tells how old the displayed figures are, as they stay visible when a reload fails. */
export function StatisticsFailure({ queries, text }: StatisticsFailureProps) {
  const failed = queries.filter(({ isError }) => isError);
  if (failed.length === 0) return null;
  const old = failed.filter(({ data }) => data !== undefined).map(({ dataUpdatedAt }) => dataUpdatedAt);
  const since = old.length > 0 && formatCellValue(new Date(Math.min(...old)).toISOString(), 'datetime');
  return (
    <Alert severity="error">
      {text}
      {since && ` Os números não atualizados são de ${since}.`}
    </Alert>
  );
}
