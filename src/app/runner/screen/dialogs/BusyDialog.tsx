/*
 * Shows the text of the state's busy entry in a progress dialog, with a button back to the form
 * only while that entry allows it.
 */
import { Button } from '@mui/material';
import { ProgressDialog } from '../../../core/widgets/dialogs/ProgressDialog';
import { useRunner, useRunnerState } from '../runnerContext';

/** Nothing can be changed while the execution is being finished. */
export function BusyDialog() {
  const { finishing } = useRunner().runner;
  const busy = useRunnerState((state) => state.busy);
  const goOn = (
    <Button variant="outlined" onClick={() => finishing.continueFilling()}>
      Continuar preenchendo
    </Button>
  );
  // With no busy entry, both the text and the action are undefined.
  return <ProgressDialog text={busy?.text} action={busy?.canContinue && goOn} />;
}
