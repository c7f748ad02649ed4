/*
 * Provides the common frame for the blocks of the details panel, a small heading with an optional
 * control beside it, and a variant that fills this frame with alerts.
 */
import { Alert, Box, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { FlowAlert } from '../../../../form/records/processRecords';

interface DetailsSectionProps {
  title: string;
  /** Button beside the title. */
  action?: ReactNode;
  children: ReactNode;
}

export function DetailsSection({ title, action, children }: DetailsSectionProps) {
  return (
    <Box
      component="section"
      sx={{ py: 1.5, borderTop: 1, borderColor: 'divider', fontSize: '0.875rem', overflowWrap: 'anywhere' }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: 1, mb: 0.75 }}>
        <Typography
          component="h4"
          sx={{ fontSize: '0.75rem', fontWeight: 700, letterSpacing: '0.03em', color: 'text.secondary' }}
        >
          {title}
        </Typography>
        {action}
      </Box>
      {children}
    </Box>
  );
}

/**
 * The number of alerts is added to the title, and an empty list renders nothing, so callers can
 * pass their list without checking it first. Only the level 'error' is shown as an error, and any
 * other value becomes a warning.
 */
export function AlertsSection({ title, alerts }: { title: string; alerts: readonly FlowAlert[] }) {
  if (alerts.length === 0) return null;
  return (
    <DetailsSection title={`${title} (${alerts.length})`}>
      {alerts.map(({ tipo, nivel, mensagem }) => (
        <Alert key={`${tipo} ${mensagem}`} severity={nivel === 'error' ? 'error' : 'warning'} sx={{ mb: 1 }}>
          {mensagem}
        </Alert>
      ))}
    </DetailsSection>
  );
}
