import { memo } from 'react';
import { MAX_OBSERVATION_LENGTH } from '../../../../form/answerChecks';
import { LongTextField } from '../../question/answers/LongTextField';
import { isFinalObservationUnsaved } from '../../state/unsavedEntries';
import { RivalAnswer } from '../notices/RivalAnswer';
import { useRunner, useTypedState } from '../runnerContext';

export const FinalObservationField = memo(function FinalObservationField({
  disabled,
}: {
  disabled: boolean;
}) {
  const { store, observation } = useRunner().runner;
  const text = useTypedState((state) => state.finalObservation);
  // saves only changes, as a save may ask for the phone's screen lock
  const leave = () => {
    if (isFinalObservationUnsaved(store.read())) observation.save().catch(() => {});
  };
  return (
    <>
      <LongTextField
        label="Observação final"
        name="execucao-observacao-final"
        rows={3}
        maxLength={MAX_OBSERVATION_LENGTH}
        disabled={disabled}
        value={text}
        onChange={({ target }) => store.dispatch({ type: 'finalObservationTyped', text: target.value })}
        onBlur={leave}
        sx={{ bgcolor: 'background.paper', borderRadius: 1 }}
      />
      <RivalAnswer disabled={disabled} />
    </>
  );
});
