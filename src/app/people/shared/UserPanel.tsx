import { Paper, Typography } from '@mui/material';
import type { ReactNode } from 'react';

interface UserPanelProps {
  person: { nome: string; email: string };
  /** Further details, to tell users with similar names apart. */
  children?: ReactNode;
}

/** Shows the user whom a dialog is about. */
export function UserPanel({ person: { nome, email }, children }: UserPanelProps) {
  return (
    <Paper variant="outlined" sx={{ px: 2, py: 1.5, overflowWrap: 'anywhere' }}>
      <Typography data-subject sx={{ fontWeight: 700 }}>
        {nome}
      </Typography>
      <Typography variant="body2">{email}</Typography>
      {children && (
        <Typography component="div" variant="caption" color="textSecondary">
          {children}
        </Typography>
      )}
    </Paper>
  );
}
