import { Button, Typography } from '@mui/material';
import { ProgressDialog } from '../../../core/widgets/dialogs/ProgressDialog';
import { useIsServerStalled } from '../../../core/widgets/loading/useIsServerStalled';
import { isSavedOnPhone } from '../../state/runnerFacts';
import { useRunnerContext, useRunnerState } from '../runnerContext';

/** Blocks the form while the execution is being finished. */
export function FinishProgressDialog() {
  const { finishing } = useRunnerContext().runner;
  const busy = useRunnerState((state) => state.busy);
  // a finish on the phone can't be interrupted: it doesn't wait for the server, and would miss answers entered
  // meanwhile
  const isOnPhone = useRunnerState(isSavedOnPhone);
  const isStalled = useIsServerStalled(busy?.canContinue === true, { awaitsFiles: true });
  const continueFilling = () => finishing.continueFillingForm();
  const continueButton = (
    <>
      <Typography role="status" sx={{ '&:empty': { position: 'absolute' } }}>
        {isStalled && 'O servidor ainda não respondeu.'}
      </Typography>
      <Button variant="outlined" onClick={continueFilling}>
        Continuar preenchendo
      </Button>
    </>
  );
  return (
    <ProgressDialog
      text={busy?.text}
      action={busy?.canContinue && continueButton}
      onStopWaiting={isOnPhone || busy?.canContinue ? undefined : continueFilling}
    />
  );
}
