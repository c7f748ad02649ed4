/*
 * Reminds the worker of a finish or cancel request that is still recorded in the runner state, and
 * leaves the decision to them. Finishing goes straight to the runner, cancelling goes back to the
 * parent through `onCancel`, and continuing clears the recorded request.
 */
import { Button, Stack, Typography } from '@mui/material';
import { isOpenExecutionStatus } from '../../../../form/access/executionAccess';
import { phrase } from '../../../../text/words/agreement';
import { hasFillingEnded } from '../../state/runnerFacts';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { AlertWithChoices } from './AlertWithChoices';

/**
 * Offers to finish or cancel the execution if the app was closed before the server received that request. It isn't sent
 * again without asking.
 */
export function UnsentFinishOrCancelAlert({ onCancel }: { onCancel: () => void }) {
  const { runner, words } = useRunnerContext();
  // Selects the recorded request itself, or `null` if filling has ended, the status is no longer
  // open, or the request isn't marked as offered. An execution that the server has closed
  // meanwhile thus gets no offer, even if a request is still recorded.
  const ending = useRunnerState((state) => {
    const isOpen = !hasFillingEnded(state) && isOpenExecutionStatus(state.status);
    return isOpen && state.ending?.isOffered ? state.ending : null;
  });
  // Also false when there is no request, which does no harm, as everything that depends on it is
  // rendered only with one.
  const isFinish = ending?.kind === 'finish';
  // The wrapper is rendered even without a request and then gets `null` as its content.
  return (
    <AlertWithChoices severity="info">
      {ending && (
        <>
          Você pediu para {isFinish ? 'finalizar' : 'cancelar'} {phrase('a', words.execution)}, mas o pedido
          ainda não chegou ao servidor.
          {ending.kind === 'cancel' && (
            <Typography variant="body2" sx={{ mt: 0.5, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
              <strong>Motivo:</strong> {ending.reason}
            </Typography>
          )}
          <Stack direction="row" spacing={1} useFlexGap sx={{ mt: 1, flexWrap: 'wrap' }}>
            <Button
              color="inherit"
              variant="outlined"
              onClick={() => (isFinish ? runner.finishing.finishExecution() : onCancel())}
            >
              {isFinish ? 'Finalizar agora' : `Cancelar ${words.execution}`}
            </Button>
            <Button
              color="inherit"
              onClick={() => runner.store.dispatch({ type: 'endingWished', ending: null })}
            >
              Continuar preenchendo
            </Button>
          </Stack>
        </>
      )}
    </AlertWithChoices>
  );
}
