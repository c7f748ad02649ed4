/*
 * Renders the page on which one execution is put together by hand: a form, a date and time, a
 * target and an executor, followed by a confirmation dialog. The hook's result holds the choices,
 * errors and actions, and is handed whole to the target step, the executor step and the dialog, so
 * they work on the same state. Submitting calls `creation.submit`, while `creation.create` is
 * wired only to the dialog. The form comes first, because the date and target steps stay locked
 * until one is chosen.
 */
import { Box, Button, Stack } from '@mui/material';
import { formatScheduledDateTime } from '../../../../text/time/scheduledDateTime';
import { phrase } from '../../../../text/words/agreement';
import { CardField } from '../../../core/grid/cards/CardField';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { ConfirmCreationDialog } from '../ConfirmCreationDialog';
import { formatExecutorLabel } from '../choiceLabels';
import { FormChoiceStep } from '../FormChoiceStep';
import { ScheduleFields } from '../ScheduleFields';
import { StepHeader } from '../StepHeader';
import { formatTargetLabel } from './ChosenTarget';
import { ExecutorChoiceStep } from './ExecutorChoiceStep';
import { TargetChoiceStep } from './TargetChoiceStep';
import { type StepProps, useManualExecutionCreation } from './useManualExecutionCreation';

export function ManualExecutionCreationRoute() {
  const words = usePortalWords();
  const creation = useManualExecutionCreation(words);
  const { values, change, isCreating } = creation;
  // An empty `formId` means that no form is chosen yet. The target step derives the same flag from
  // `formId` itself, so both must keep treating the empty string as "none".
  const hasForm = values.formId !== '';

  // `noValidate` turns off the browser's own checks, so a missing form is reported through
  // `creation.errors` instead. Only the last button has type "submit"; MUI gives the cancel button
  // type "button", so leaving doesn't submit the form.
  return (
    <Box component="form" noValidate onSubmit={creation.submit} sx={{ maxWidth: 900, mx: 'auto' }}>
      <PageHeader
        title={`Novo registro de ${words.execution}`}
        subtitle={`Escolha ${phrase('a', words.form)}, selecione ${phrase('a', words.target)}, defina executor e data.`}
        onClose={creation.leave}
      />
      <FormChoiceStep
        words={words}
        forms={creation.forms}
        placeholder={`Pesquise pelo nome ${phrase('da', words.form)}`}
        value={values.formId}
        error={creation.errors.formId}
        // the chosen target and executor may not fit another form
        onChange={(formId) => change({ formId, target: null, executorId: '' })}
      />
      <StepHeader
        step="2"
        title="Data e Hora"
        tooltip="Defina a data e hora a serem programadas. O preenchimento da data é obrigatório."
        active={hasForm}
      >
        <ScheduleFields schedule={values} onChange={change} disabled={!hasForm} />
      </StepHeader>
      <TargetChoiceStep creation={creation} words={words} />
      <ExecutorChoiceStep creation={creation} words={words} />
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'flex-end', py: 2 }}>
        <Button onClick={creation.leave}>Cancelar</Button>
        <Button type="submit" variant="contained" disabled={isCreating}>
          Confirmar criação
        </Button>
      </Stack>
      <CreationConfirmation creation={creation} words={words} />
      {creation.exitDialog}
    </Box>
  );
}

/**
 * Repeats the choices before anything is created. It is rendered with the page and merely opened
 * by `isConfirming`, so each field has to cope with a choice that hasn't been made.
 */
function CreationConfirmation({ creation, words }: StepProps) {
  // `values.target` is the chosen record itself, whereas `values` has only ids for the form and
  // executor; their records come separately and may be absent, which leaves their fields empty.
  const { values, form, executor, canCreate, isCreating, isConfirming } = creation;
  return (
    <ConfirmCreationDialog
      open={isConfirming}
      title="Confirmar criação do registro?"
      canCreate={canCreate}
      isCreating={isCreating}
      onCreate={creation.create}
      onClose={creation.closeConfirmation}
    >
      <Stack spacing={1}>
        <CardField label={words.Form}>{form?.nome}</CardField>
        <CardField label={words.Target}>
          {values.target && <span data-subject>{formatTargetLabel(values.target)}</span>}
        </CardField>
        <CardField label="Executor">{executor && formatExecutorLabel(executor)}</CardField>
        <CardField label="Data programada">
          {formatScheduledDateTime(values.scheduledDate, values.scheduledTime, null)}
        </CardField>
      </Stack>
    </ConfirmCreationDialog>
  );
}
