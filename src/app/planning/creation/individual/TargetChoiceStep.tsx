/*
 * Lets the user choose, register or remove the target of the new execution. The chosen target
 * lives in the shared creation state, and each change made here also empties the executor, since
 * the executors on offer are loaded for one pair of target and form. The selection dialog is
 * mounted only while it is open, so it starts from the current target each time.
 */
import { Button, FormHelperText, Stack } from '@mui/material';
import { phrase } from '../../../../text/words/agreement';
import { useAuth } from '../../../core/session/authContext';
import { TargetSelectionDialog } from '../../targetSelection/TargetSelectionDialog';
import { StepHeader } from '../StepHeader';
import { ChosenTarget } from './ChosenTarget';
import type { StepProps } from './useManualExecutionCreation';

export function TargetChoiceStep({ creation, words }: StepProps) {
  const { values, errors, change, isReadingTarget, isChoosingTarget, setIsChoosingTarget } = creation;
  const { target, formId } = values;
  // Registering a target needs a permission of its own; without it the button is left out, but
  // existing targets can still be selected.
  const { hasPermission } = useAuth();
  const hasForm = formId !== '';
  return (
    <StepHeader
      step="3"
      title={words.Target}
      tooltip={`Defina ${phrase('a', words.target)} para ${phrase('esta', words.execution)}`}
      active={hasForm}
    >
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap' }} data-form-field="target">
        <Button
          variant={target ? 'outlined' : 'contained'}
          disabled={!hasForm}
          loading={isReadingTarget}
          onClick={() => setIsChoosingTarget(true)}
        >
          {target ? `Alterar ${words.target}` : `Selecionar ${words.Target}`}
        </Button>
        {hasPermission('LOCAIS_CRIAR') && (
          <Button variant="outlined" disabled={!hasForm} onClick={creation.registerTarget}>
            {phrase('Nova', words.Target)}
          </Button>
        )}
        <Button disabled={!target} onClick={() => change({ target: null, executorId: '' })}>
          Remover
        </Button>
      </Stack>
      {errors.target && <FormHelperText error>{errors.target}</FormHelperText>}
      {target && <ChosenTarget target={target} words={words} />}
      {isChoosingTarget && (
        <TargetSelectionDialog
          isSingle
          title={`Selecionar ${words.Target}`}
          context={`Selecione ${phrase('uma', words.target)} para continuar a criação.`}
          source={{ type: 'MANUAL_EXECUTION', formId }}
          selected={target ? [target] : []}
          onCancel={() => setIsChoosingTarget(false)}
          onConfirm={([chosen = null]) => {
            // The dialog hands over a list, of which the first entry counts. An empty list makes
            // `chosen` null through the default, so confirming without a selection removes the
            // target. Confirming the same target again still clears the executor.
            change({ target: chosen, executorId: '' });
            setIsChoosingTarget(false);
          }}
        />
      )}
    </StepHeader>
  );
}
