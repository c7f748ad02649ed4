import { MAX_OBSERVATION_LENGTH } from '../../../../form/answerChecks';
import { LongTextField } from '../../question/answers/LongTextField';
import { RivalAnswer } from '../notices/RivalAnswer';
import { useRunner, useTypedState } from '../runnerContext';

export function FinalObservationField({ disabled }: { disabled: boolean }) {
  const { observation } = useRunner().runner;
  const text = useTypedState((state) => state.finalObservation);
  return (
    <>
      <LongTextField
        label="Observação final"
        name="execucao-observacao-final"
        rows={3}
        maxLength={MAX_OBSERVATION_LENGTH}
        disabled={disabled}
        value={text}
        onChange={(event) => observation.type(event.target.value)}
        onBlur={() => void observation.save({ isUnasked: true }).catch(() => {})}
        sx={{ bgcolor: 'background.paper', borderRadius: 1 }}
      />
      <RivalAnswer disabled={disabled} />
    </>
  );
}
