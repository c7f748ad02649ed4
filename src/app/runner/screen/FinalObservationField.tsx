/*
 * Shows the closing remark as a controlled field: typing goes through `observation.type`, the text
 * comes back from the store, and leaving the field saves it. A failed save is caught here so that
 * it causes no unhandled rejection.
 */
import { TextField } from '@mui/material';
import { MAX_OBSERVATION_LENGTH } from '../../../form/answerChecks';
import { useRunner, useRunnerState } from './runnerContext';

export function FinalObservationField({ disabled }: { disabled: boolean }) {
  const { observation } = useRunner().runner;
  const text = useRunnerState((state) => state.finalObservation);
  return (
    <TextField
      label="Observação final"
      name="execucao-observacao-final"
      multiline
      minRows={3}
      fullWidth
      disabled={disabled}
      value={text}
      onChange={(event) => observation.type(event.target.value)}
      onBlur={() => void observation.save().catch(() => {})}
      slotProps={{ htmlInput: { maxLength: MAX_OBSERVATION_LENGTH } }}
      sx={{ bgcolor: 'background.paper' }}
    />
  );
}
