import { Alert, Box, Button, CircularProgress, Typography } from '@mui/material';
import { type ReactNode, useState } from 'react';

interface HistorySectionProps {
  /** Of the heading, which names the section. */
  titleId: string;
  isLoading: boolean;
  /** Why there is no history to show; empty when there is. */
  error: string;
  onRetry: () => void;
  isEmpty: boolean;
  emptyText: string;
  children: ReactNode;
}

/** The history of a record, or why there is none. */
export function HistorySection({ titleId, children, ...state }: HistorySectionProps) {
  return (
    <Box component="section" aria-labelledby={titleId}>
      <Typography id={titleId} component="h2" variant="h6" sx={{ mb: 1.5 }}>
        Histórico
      </Typography>
      <HistoryState {...state}>{children}</HistoryState>
    </Box>
  );
}

function HistoryState(props: Omit<HistorySectionProps, 'titleId'>) {
  const { isLoading, error, onRetry, isEmpty, emptyText, children } = props;
  // screens try again by themselves, too: the failure and its button would come and go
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
