/*
 * Binds the final observation to the runner store. Typing dispatches finalObservationTyped, and
 * leaving the field starts a save if the store still counts the text as unsaved.
 */
import { memo } from 'react';
import { MAX_OBSERVATION_LENGTH } from '../../../../form/answerChecks';
import { LongTextField } from '../../question/answers/LongTextField';
import { isFinalObservationUnsaved } from '../../state/unsavedEntries';
import { ConflictingAnswerAlert } from '../notices/ConflictingAnswerAlert';
import { useRunnerContext, useRunnerStateWithoutDelay } from '../runnerContext';

export const FinalObservationField = memo(function FinalObservationField({
  disabled,
}: {
  disabled: boolean;
}) {
  const { store, observation } = useRunnerContext().runner;
  // The input is controlled by this value, so it has to follow every key press at once; a lagging
  // value could undo what was just typed.
  const text = useRunnerStateWithoutDelay((state) => state.finalObservation);
  // saves only changes, as a save may ask for the phone's screen lock
  const saveIfChanged = () => {
    // Reads the store at the moment of the blur, not the last render. The empty catch keeps a
    // rejected save from becoming an unhandled rejection.
    if (isFinalObservationUnsaved(store.getState())) observation.saveFinalObservation().catch(() => {});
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
        onBlur={saveIfChanged}
        sx={{ bgcolor: 'background.paper', borderRadius: 1 }}
      />
      <ConflictingAnswerAlert disabled={disabled} />
    </>
  );
});
