/*
 * Catches errors thrown while its children render, and shows a message with a restore button in
 * their place. The button first lets the parent reset the layout, then renders the children again.
 */
import ErrorOutlineIcon from '@mui/icons-material/ErrorOutlined';
import { Button, Stack, Typography } from '@mui/material';
import { Component, type ErrorInfo, type ReactNode } from 'react';

interface FlowErrorBoundaryProps {
  /**
   * Must remove what may have caused the failure, since the same children are rendered again right
   * after it.
   */
  onRestore: () => void;
  children: ReactNode;
}

/** If the diagram can't be rendered, the rest of the viewer still works. Resetting dragged cards often helps. */
export class FlowErrorBoundary extends Component<FlowErrorBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  /**
   * React calls this with the thrown error before it renders again, so `render` already sees the
   * flag and doesn't touch the failing children.
   */
  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  /**
   * Runs after the fallback is shown, and only logs.
   */
  override componentDidCatch(failure: unknown, { componentStack }: ErrorInfo) {
    console.error('Visualizer Error Boundary caught error:', failure, componentStack);
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    // If the children throw again, the flag is set again and the message comes back.
    const restore = () => {
      this.props.onRestore();
      this.setState({ hasFailed: false });
    };
    return (
      <Stack
        role="alert"
        sx={{ alignItems: 'center', justifyContent: 'center', gap: 2, minHeight: 400, height: '100%', p: 3 }}
      >
        <ErrorOutlineIcon color="error" sx={{ fontSize: 48 }} />
        <Typography variant="h6">Falha na renderização do visualizador</Typography>
        <Typography sx={{ maxWidth: 480, textAlign: 'center' }}>
          Ocorreu uma instabilidade na atualização visual. Você pode restaurar a organização padrão para
          restabelecer o fluxograma.
        </Typography>
        <Button variant="contained" onClick={restore}>
          Restaurar organização
        </Button>
      </Stack>
    );
  }
}
