/*
 * Catches what is thrown while the components below it render, and shows the message with a reload
 * button instead. React stores the error through `getDerivedStateFromError`, renders again, and
 * then has `componentDidCatch` log it. Errors in event handlers and promises don't get here.
 */
import { Box, Button, Typography } from '@mui/material';
import { Component, type ErrorInfo, type ReactNode } from 'react';

/** Shows the error in place of a form that has crashed. Saved answers are safe, and reloading may help. */
export class ExecutionErrorBoundary extends Component<{ children: ReactNode }, { failure: unknown }> {
  /**
   * Nothing sets this back to `null`, so the form returns only with a reload or a remount.
   */
  override state = { failure: null };

  static getDerivedStateFromError(failure: unknown) {
    return { failure };
  }

  override componentDidCatch(failure: unknown, { componentStack }: ErrorInfo) {
    console.error('ExecutionErrorBoundary:', failure, componentStack);
  }

  override render() {
    // Widened to `unknown`, because the initial state types it as `null`.
    const failure: unknown = this.state.failure;
    if (!failure) return this.props.children;
    return (
      <Box role="alert" sx={{ m: 2, p: 2, border: 2, borderColor: 'error.main', borderRadius: 1 }}>
        <Typography component="h1" variant="h6">
          Erro ao renderizar Execução no dispositivo
        </Typography>
        <Typography component="pre" sx={{ fontFamily: 'monospace', whiteSpace: 'pre-wrap', my: 2 }}>
          {failure instanceof Error ? failure.message : String(failure)}
        </Typography>
        <Button variant="contained" onClick={() => window.location.reload()}>
          Recarregar
        </Button>
      </Box>
    );
  }
}
