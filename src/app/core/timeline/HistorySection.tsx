import { Alert, Box, Button, CircularProgress, Typography } from '@mui/material';
import type { ReactNode } from 'react';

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
  if (isLoading) {
    return (
      <Box role="status" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <CircularProgress size={20} aria-hidden />
        Carregando histórico...
      </Box>
    );
  }
  if (error) {
    const retry = (
      <Button color="inherit" size="small" onClick={onRetry}>
        Tentar novamente
      </Button>
    );
    return (
      <Alert severity="warning" action={retry}>
        Não foi possível carregar o histórico. {error}
      </Alert>
    );
  }
  return isEmpty ? <Alert severity="info">{emptyText}</Alert> : children;
}
