/*
 * Opens the dialog in which the targets of the batch are selected, and shows how many there are.
 * The dialog starts from the targets in the plan and hands back a complete new selection;
 * cancelling leaves the plan as it was. Whether it is open is kept in `creation` and not here,
 * because the page also closes it after a batch was created in part.
 */
import { Button, Chip, FormHelperText, Stack } from '@mui/material';
import { countText } from '../../../../../text/numbers';
import { phrase } from '../../../../../text/words/agreement';
import { TargetSelectionDialog } from '../../../targetSelection/TargetSelectionDialog';
import { formatExecutorLabel } from '../../choiceLabels';
import { StepHeader } from '../../StepHeader';
import type { StepProps } from '../useBatchCreation';

export function TargetsChoiceStep({ creation, words }: StepProps) {
  // `count` is worked out from the plan and the total that the server reports, so it isn't simply
  // the length of `targets`.
  const { plan, count, errors, missing, change, executor, isChoosingTargets, setIsChoosingTargets } =
    creation;
  const { formId, executorMode, executorId, targets, capture } = plan;
  const { formId: form, scheduledDate, scheduledTime, executorMode: mode, executorId: person } = missing;
  // Only the choices of earlier steps count here. Testing for missing targets too would lock the
  // button that supplies them.
  const isReady = !(form || scheduledDate || scheduledTime || mode || person);
  return (
    <StepHeader
      step="4"
      title={`Selecionar ${words.Targets}`}
      tooltip={`Defina ${words.targets} para ${phrase('as', words.executions)}`}
      active={isReady}
    >
      <Stack
        direction="row"
        useFlexGap
        spacing={1}
        sx={{ flexWrap: 'wrap', alignItems: 'center' }}
        data-form-field="targets"
      >
        <Button
          variant={count > 0 ? 'outlined' : 'contained'}
          disabled={!isReady}
          onClick={() => setIsChoosingTargets(true)}
        >
          {count > 0 ? 'Alterar' : 'Selecionar'} {words.Targets}
        </Button>
        <Button
          disabled={count === 0}
          onClick={() => change({ type: 'targetsChosen', targets: [], capture: null })}
        >
          Limpar
        </Button>
        <Chip label={countText(count, words.Target, words.Targets)} />
      </Stack>
      {errors.targets && <FormHelperText error>{errors.targets}</FormHelperText>}
      {isChoosingTargets && executorMode && (
        <TargetSelectionDialog
          isSingle={false}
          title={`Selecionar ${words.Targets}`}
          context={executor ? `Executor: ${formatExecutorLabel(executor)}` : `Executor por ${words.Target}`}
          source={{ type: 'BATCH_EXECUTION', formId, executorMode, executorId }}
          selected={targets}
          capture={capture}
          onCancel={() => setIsChoosingTargets(false)}
          onConfirm={(chosen, filtered) => {
            // Targets and capture are replaced in one action, as clearing does with an empty list
            // and null. Otherwise the plan could hold a capture that belongs to an earlier
            // selection.
            change({ type: 'targetsChosen', targets: chosen, capture: filtered });
            setIsChoosingTargets(false);
          }}
        />
      )}
    </StepHeader>
  );
}
