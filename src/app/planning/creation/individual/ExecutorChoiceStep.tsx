/*
 * Lets the user choose the executor for the chosen target, from a searchable list or, if the
 * principal responsible is among the offered executors, with one click. The select stays disabled
 * until there is a target. Both ways send an `executorId` through `change`, and the `executor`
 * that comes back from `creation` fills the select.
 */
import { Alert, Button, Stack, Typography } from '@mui/material';
import { phrase } from '../../../../text/words/agreement';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';
import { activeTargetResponsibles, isPrincipal } from '../../../targets/targetResponsibles';
import { OptionsLoadFailure } from '../../OptionsLoadFailure';
import { toExecutorOption } from '../choiceLabels';
import { StepHeader } from '../StepHeader';
import type { StepProps } from './useManualExecutionCreation';

export function ExecutorChoiceStep({ creation, words }: StepProps) {
  const { values, errors, change, executors, executor } = creation;
  const { target } = values;
  const { data: offered = [] } = executors;
  // Responsibles and executors are matched by `usuario_id`, but the choice is stored as the
  // executor's own `id`, so the two must not be swapped.
  const principalId = activeTargetResponsibles(target).find(isPrincipal)?.usuario_id;
  // `isFetching` is also true while a list that is already loaded gets refreshed, unlike
  // `isLoading`. The shortcut therefore disappears during a refresh instead of offering someone
  // from the old list. A principal who isn't offered gives undefined, which hides the button as
  // well.
  const principal = !executors.isFetching && offered.find(({ usuario_id }) => usuario_id === principalId);
  return (
    <StepHeader
      step="4"
      title="Executor"
      tooltip="Defina o usuário que será o executor"
      active={target !== null}
    >
      <SearchableSelect
        required
        clearsWhenLeft
        name="executorId"
        label="Executor"
        placeholder={target ? 'Selecione o executor' : `Selecione ${phrase('uma', words.target)} primeiro`}
        emptyText="Nenhum executor encontrado"
        disabled={!target}
        loading={executors.isLoading}
        options={offered.map(toExecutorOption)}
        value={executor?.id ?? ''}
        error={errors.executorId}
        onChange={(executorId) => change({ executorId })}
      />
      <Stack spacing={1} sx={{ mt: 1, alignItems: 'flex-start' }}>
        {principal && (
          <Button
            variant="outlined"
            disabled={executor?.id === principal.id}
            onClick={() => change({ executorId: principal.id })}
          >
            Usar responsável principal
          </Button>
        )}
        <Typography variant="body2" color="textSecondary">
          O executor é escolhido separadamente {phrase('das', words.responsibles)}{' '}
          {phrase('da', words.target)}.
        </Typography>
      </Stack>
      {executors.data?.length === 0 && (
        <Alert severity="warning" sx={{ mt: 1 }}>
          Nenhum executor disponível.
        </Alert>
      )}
      <OptionsLoadFailure query={executors} />
    </StepHeader>
  );
}
