import { Alert, Box, Button, CircularProgress, Typography } from '@mui/material';
import { type ReactNode, useState } from 'react';

interface HistorySectionProps {
  /** Element id of the heading, which labels the section. */
  titleId: string;
  isLoading: boolean;
  /** Why the history couldn't be loaded; empty if it could. */
  error: string;
  onRetry: () => void;
  isEmpty: boolean;
  emptyText: string;
  children: ReactNode;
}

/** Shows a record's history, or its loading state or error. */
export function HistorySection({ titleId, children, ...state }: HistorySectionProps) {
  return (
    <Box component="section" aria-labelledby={titleId}>
      <Typography id={titleId} component="h2" variant="h6" sx={{ mb: 1.5 }}>
        Histórico
      </Typography>
      <HistoryContent {...state}>{children}</HistoryContent>
    </Box>
  );
}

function HistoryContent(props: Omit<HistorySectionProps, 'titleId'>) {
  const { isLoading, error, onRetry, isEmpty, emptyText, children } = props;
  // keeps the error visible during automatic retries, as it would flicker otherwise
  const [lastFailure, setLastFailure] = useState('');
  if (!isLoading && error !== lastFailure) setLastFailure(error);
  const failure = isLoading ? lastFailure : error;
  if (isLoading && !failure) {
    return (
      <Box role="status" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <CircularProgress size={20} aria-hidden />
        Carregando histórico...
      </Box>
    );
  }
  if (failure) {
    const retry = (
      <Button color="inherit" size="small" loading={isLoading} onClick={onRetry}>
        Tentar novamente
      </Button>
    );
    return (
      <Alert severity="warning" action={retry}>
        Não foi possível carregar o histórico. {failure}
      </Alert>
    );
  }
  return isEmpty ? <Alert severity="info">{emptyText}</Alert> : children;
}
