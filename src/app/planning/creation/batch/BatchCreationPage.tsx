/*
 * Lays out the page that creates many executions at once, from the choice of form to the
 * confirmation dialog. The batch's state comes from useBatchCreation: the steps read the plan from
 * it and send edits back as change events such as 'formChosen' or 'scheduled'. Submitting the form
 * calls creation.submit, while creation.create is called from the confirmation dialog, which opens
 * on isConfirming. Once there is a result, its outcome takes the place of the problem list.
 */
import { Box, Typography } from '@mui/material';
import { formatScheduledDateTime } from '../../../../text/time/scheduledDateTime';
import { phrase } from '../../../../text/words/agreement';
import { useKeepResultAfterPortalSwitch } from '../../../core/layout/useKeepResultAfterPortalSwitch';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { ConfirmCreationDialog } from '../ConfirmCreationDialog';
import { FormChoiceStep } from '../FormChoiceStep';
import { ScheduleFields } from '../ScheduleFields';
import { StepHeader } from '../StepHeader';
import { BatchFailureList, BatchOutcome } from './BatchOutcome';
import { BatchValidationPanel } from './BatchValidationPanel';
import { formatCreationConfirmation, getBatchCreationTitle } from './batchTexts';
import { ExecutorChoiceStep } from './steps/ExecutorChoiceStep';
import { TargetExecutorsStep } from './steps/TargetExecutorsStep';
import { TargetsChoiceStep } from './steps/TargetsChoiceStep';
import { type StepProps, useBatchCreation } from './useBatchCreation';

/**
 * The date and time stay disabled until a form is chosen. The step that assigns executors to
 * single targets is only mounted in the mode 'EXECUTOR_POR_ALVO'.
 */
export function BatchExecutionCreationRoute() {
  const words = usePortalWords();
  const creation = useBatchCreation(words);
  const step = { creation, words };
  const { plan, change, preview, result } = creation;
  const hasForm = plan.formId !== '';
  const title = getBatchCreationTitle(words);
  // Stays null without a result, which lets the ?? further down fall back to the list of problems.
  // The same element goes to useKeepResultAfterPortalSwitch, so the page and the kept result show
  // the same thing.
  const outcome = result && <BatchOutcome result={result} words={words} />;
  useKeepResultAfterPortalSwitch(title, outcome);

  return (
    <Box component="form" noValidate onSubmit={creation.submit} sx={{ maxWidth: 1100, mx: 'auto' }}>
      <PageHeader
        title={title}
        subtitle={`Escolha ${phrase('a', words.form)}, selecione ${words.targets}, defina executor e data.`}
        onClose={creation.leave}
      />
      <FormChoiceStep
        words={words}
        forms={creation.forms}
        placeholder={`Selecione ${phrase('a', words.form)}`}
        value={plan.formId}
        error={creation.errors.formId}
        onChange={(formId) => change({ type: 'formChosen', formId })}
      />
      <StepHeader
        step="2"
        title="Data e Hora"
        tooltip="Informe a data e hora programadas. O preenchimento da data é obrigatório."
        active={hasForm}
      >
        <ScheduleFields
          schedule={plan}
          onChange={(schedule) => change({ type: 'scheduled', schedule })}
          disabled={!hasForm}
        />
      </StepHeader>
      <ExecutorChoiceStep {...step} />
      <TargetsChoiceStep {...step} />
      {plan.executorMode === 'EXECUTOR_POR_ALVO' && <TargetExecutorsStep {...step} />}
      <BatchValidationPanel {...step} />
      <Box sx={{ pb: 2 }}>
        {outcome ?? (
          <BatchFailureList failures={creation.problems} isShortened={preview.data?.falhas_truncadas} />
        )}
      </Box>
      <CreationConfirmation {...step} />
      {creation.exitDialog}
    </Box>
  );
}

/**
 * The number to confirm is the server's total_validos, not the count of chosen targets: with 10
 * chosen and 8 valid, the planner is asked about 8. Without preview data it is 0. The dialog stays
 * mounted and is steered through open alone, so it can fade out when it closes.
 */
function CreationConfirmation({ creation, words }: StepProps) {
  const { plan, preview, canCreate, isCreating, isConfirming } = creation;
  return (
    <ConfirmCreationDialog
      open={isConfirming}
      title="Confirmar criação dos registros?"
      canCreate={canCreate}
      isCreating={isCreating}
      onCreate={creation.create}
      onClose={creation.closeConfirmation}
    >
      <Typography>{formatCreationConfirmation(preview.data?.total_validos ?? 0, words)}</Typography>
      <Typography sx={{ mt: 1 }}>
        Data programada: <b>{formatScheduledDateTime(plan.scheduledDate, plan.scheduledTime, null)}</b>
      </Typography>
    </ConfirmCreationDialog>
  );
}
