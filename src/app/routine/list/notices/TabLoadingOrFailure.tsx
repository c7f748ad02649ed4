/*
 * Fills the place of a tab's list while there are no rows to show, either with a loading panel or
 * with an alert that has a retry button. The kind of placeholder selects the content, and list and
 * phone data have separate retry callbacks. The alert and the panel are exported for use on their
 * own too.
 */
import { Alert, Box, Button, CircularProgress, Typography } from '@mui/material';
import { errorText } from '../../../../client/errors';
import { needsVaultUnlock, type TabPlaceholder } from './tabPlaceholder';

interface TabLoadingOrFailureProps {
  placeholder: TabPlaceholder;
  /** Says what is loading, for screen readers. */
  loadingLabel: string;
  /** Beginning of the error message if the list can't be loaded. */
  failureText: string;
  onRetryList: () => void;
  onRetryPhone: () => void;
}

export function TabLoadingOrFailure(props: TabLoadingOrFailureProps) {
  const { placeholder, loadingLabel, failureText, onRetryList, onRetryPhone } = props;
  // There is no default, so a new kind of placeholder needs a case here.
  switch (placeholder.kind) {
    case 'listLoading':
      return <LoadingPanel label={loadingLabel} />;
    case 'phoneLoading':
      return <LoadingPanel label="Lendo dados locais" />;
    case 'listFailed':
      return <ListFailureAlert text={failureText} failure={placeholder.failure} onRetry={onRetryList} />;
    // A locked vault is a warning, as unlocking can solve it; other failures are errors. The
    // button calls the same callback for both.
    case 'phoneFailed':
      return (
        <Alert
          severity={placeholder.needsUnlock ? 'warning' : 'error'}
          action={
            <Button color="inherit" size="small" onClick={onRetryPhone}>
              Desbloquear ou tentar novamente
            </Button>
          }
        >
          {placeholder.needsUnlock
            ? 'Desbloqueie o cofre para abrir os dados locais.'
            : 'Não foi possível verificar os dados locais. Os registros permanecem no aparelho.'}
        </Alert>
      );
  }
}

interface ListFailureAlertProps {
  text: string;
  /**
   * Passed on as caught: it decides whether the vault must be unlocked and supplies the second
   * half of the message.
   */
  failure: unknown;
  onRetry: () => void;
}

export function ListFailureAlert({ text, failure, onRetry }: ListFailureAlertProps) {
  // Changes tone and button label, but `onRetry` is the same in both cases.
  const isLocked = needsVaultUnlock(failure);
  return (
    <Alert
      severity={isLocked ? 'warning' : 'error'}
      data-testid="routine-offline-error"
      sx={{ mb: 2 }}
      action={
        <Button color="inherit" size="small" onClick={onRetry}>
          {isLocked ? 'Desbloquear dados locais' : 'Tentar novamente'}
        </Button>
      }
    >
      {text} {errorText(failure)}
    </Alert>
  );
}

/** Appears after 300 ms, as most lists load faster. */
export function LoadingPanel({ label }: { label: string }) {
  return (
    <Box role="status" aria-label={label} sx={PANEL}>
      <CircularProgress aria-hidden />
      <Typography>Carregando...</Typography>
    </Box>
  );
}

/**
 * The fill mode `both` applies the opacity of 0 during the 300 ms delay too; without it, the panel
 * would flash before fading in. It is fully visible after 500 ms, yet takes up its 280px from the
 * start, so the layout doesn't jump when it appears.
 */
const PANEL = {
  display: 'grid',
  placeContent: 'center',
  justifyItems: 'center',
  gap: 1.5,
  minHeight: 280,
  animation: 'routine-loading 200ms 300ms both',
  '@keyframes routine-loading': { from: { opacity: 0 } },
};
