/*
 * Renders the third step of creating a batch: two cards to pick how executors are assigned and, if
 * one person does everything, a field to search for that person. State lives in `creation`; the
 * step reads the plan from it and reports choices through `change`. In the mode with one executor
 * per target, nobody is picked here.
 */
import GroupsIcon from '@mui/icons-material/Groups';
import PersonIcon from '@mui/icons-material/Person';
import { Box, FormHelperText, Paper, Radio, RadioGroup, type SvgIconProps, Typography } from '@mui/material';
import type { ComponentType } from 'react';
import { inflect, phrase } from '../../../../../text/words/agreement';
import { SELECTED_BACKGROUND } from '../../../../core/grid/table/cellStyles';
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import { QueryFailure } from '../../../../core/widgets/loading/QueryFailure';
import type { ExecutorMode } from '../../../targetSelection/offered/selectionSource';
import { toExecutorOption } from '../../choiceLabels';
import { StepHeader } from '../../StepHeader';
import type { StepProps } from '../useBatchCreation';

/** Sets one executor for the whole batch, or lets the planner choose one for each target. */
export function ExecutorChoiceStep({ creation, words }: StepProps) {
  // `missing` decides whether the step is unlocked, while `errors` holds the messages shown at its
  // fields.
  const { plan, errors, missing, change, executors } = creation;
  const { executorMode } = plan;
  // The list is empty until the query has data, so the select can render at once and show that it
  // is loading.
  const { data: offered = [] } = executors;
  // An empty text means that a field has no error, so the step opens once form, date and time are
  // all valid. With a form but an unreadable time, for example, it stays disabled.
  const isReady = !missing.formId && !missing.scheduledDate && !missing.scheduledTime;
  return (
    <StepHeader
      step="3"
      title="Definir executor"
      tooltip="Defina o usuário que será o executor, com base nos critérios abaixo."
      active={isReady}
    >
      <RadioGroup
        aria-label="Definir executor"
        data-form-field="executorMode"
        value={executorMode}
        onChange={(_event, mode) => change({ type: 'modeChosen', executorMode: mode as ExecutorMode })}
        sx={{ display: 'grid', gridTemplateColumns: { sm: '1fr 1fr' }, gap: 2 }}
      >
        <ExecutorModeOption
          value="EXECUTOR_SELECIONADO"
          checked={executorMode === 'EXECUTOR_SELECIONADO'}
          disabled={!isReady}
          title="Mesmo executor para todos"
          description={`Escolha uma pessoa autorizada para executar ${phrase('todas as', words.Targets)} ${inflect('selecionadas', words.Targets)}.`}
          icon={PersonIcon}
        />
        <ExecutorModeOption
          value="EXECUTOR_POR_ALVO"
          checked={executorMode === 'EXECUTOR_POR_ALVO'}
          disabled={!isReady}
          title={`Escolher executor por ${words.Target}`}
          description={`Defina individualmente uma pessoa autorizada para cada ${words.Target} ${inflect('selecionada', words.Target)}.`}
          icon={GroupsIcon}
        />
      </RadioGroup>
      {errors.executorMode && <FormHelperText error>{errors.executorMode}</FormHelperText>}
      {executorMode === 'EXECUTOR_SELECIONADO' && (
        <Box sx={{ mt: 2 }}>
          <SearchableSelect
            required
            name="executorId"
            label="Executor"
            placeholder="Escolha o executor"
            emptyText="Nenhum executor disponível."
            disabled={!isReady}
            loading={executors.isLoading}
            options={offered.map(toExecutorOption)}
            value={plan.executorId}
            error={errors.executorId}
            onChange={(executorId) => change({ type: 'executorChosen', executorId })}
          />
          <QueryFailure query={executors} sx={{ mt: 2 }} />
        </Box>
      )}
    </StepHeader>
  );
}

interface ExecutorModeOptionProps {
  /**
   * Passed to the radio button. The surrounding `RadioGroup` compares it with its own value to
   * select the button and hands it to `onChange`, which is why the cast to `ExecutorMode` there
   * holds.
   */
  value: ExecutorMode;
  /**
   * Only styles the card and its icon. It must match the group's value, or the highlight and the
   * selected radio button would differ.
   */
  checked: boolean;
  /**
   * Disables the radio button itself, so clicking the card does nothing either; the cursor and
   * opacity merely show it.
   */
  disabled: boolean;
  title: string;
  description: string;
  /**
   * A component rather than an element, so that the card can set the colour itself.
   */
  icon: ComponentType<SvgIconProps>;
}

/** Radio button on a card that can be clicked anywhere. */
function ExecutorModeOption(props: ExecutorModeOptionProps) {
  // `icon` is renamed because JSX takes a lowercase tag for an HTML element.
  const { value, checked, disabled, title, description, icon: Icon } = props;
  // The card is a `label` around the radio button, so the browser passes clicks on its text or
  // icon to the button, and the text names it for screen readers. The texts are spans because a
  // label may not contain block elements such as paragraphs.
  return (
    <Paper
      component="label"
      variant="outlined"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        p: 1.5,
        cursor: disabled ? undefined : 'pointer',
        opacity: disabled ? 0.7 : undefined,
        ...(checked && { borderColor: 'primary.main', bgcolor: SELECTED_BACKGROUND }),
      }}
    >
      <Radio value={value} disabled={disabled} />
      <Icon color={checked ? 'primary' : 'action'} />
      <span>
        <Typography component="span" sx={{ display: 'block', fontWeight: 700 }}>
          {title}
        </Typography>
        <Typography component="span" variant="body2" color="textSecondary">
          {description}
        </Typography>
      </span>
    </Paper>
  );
}
