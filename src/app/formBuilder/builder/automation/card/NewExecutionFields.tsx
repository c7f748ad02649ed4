/*
 * Renders the settings of an action that creates an execution, from the destination form to the
 * PDF attachment. The draft belongs to the parent: simple fields are copied into a new draft here,
 * while edits that affect other fields go through the helpers of the convergence and actionDraft
 * rules, which return the adjusted draft. The destination comes first because other settings
 * depend on it: until it is chosen, waiting and the specific user are disabled, and the checkboxes
 * for related tasks and for returning to an earlier task are hidden.
 */
import { Box, Checkbox, FormControlLabel, FormGroup, FormHelperText, Stack, Typography } from '@mui/material';
import { automationSchedule } from '../../../../../form/authoring/automationRecords';
import { parse } from '../../../../../text/data/schema';
import { phrase } from '../../../../../text/words/agreement';
import { NumberField } from '../../../../core/widgets/forms/fields/NumberField';
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import { assigneeRuleLabels, filterUsersAllowedForForm } from '../../../assigneeRules';
import { changeActionSchedule } from '../rules/actionDraft';
import { PERIOD_UNIT_LABELS, SCHEDULE_LABELS } from '../rules/actionTexts';
import { INVALID_COUNT_TEXT } from '../rules/actionValidation';
import {
  changeFormOfNewExecution,
  codeAndName,
  convergenceCandidates,
  getAwaitedFormIds,
  toggleAwaitedForm,
  toggleReturnToEarlierTask,
  toggleWaitForRelatedTasks,
} from '../rules/convergence';
import type { ActionFieldsProps } from './actionFieldsProps';
import { SelectField } from './SelectField';

/** Fields of an action that creates an execution: its form, date and assignee. */
export function NewExecutionFields(props: ActionFieldsProps) {
  // The props are also kept whole, because RelatedTaskCheckboxes takes the same ones and is given
  // them unchanged.
  const { action, references, words, errors, onChange } = props;
  // The form being edited is left out of the destinations, so an action can't be pointed at its
  // own form here. Its name also appears in the help text of DEFINIR_FINALIZACAO.
  const { form: ownForm, options } = references;
  // Names for forms and executions come from the portal's vocabulary, so the labels must not spell
  // them out. An article goes through phrase together with its word, as it has to agree with
  // whatever noun the portal uses.
  const { Form, form, Execution, execution } = words;
  // Undefined until a form is chosen. Changing it goes through changeFormOfNewExecution instead of
  // a plain copy, because the assignee and the awaited tasks may not suit the new form.
  const { formulario_destino_id: destinationId } = action;
  // Some edits reset their dependants. Choosing APOS_PERIODO fills in 1 and DIAS through
  // changeActionSchedule before the two period fields appear, and any other mode clears them.
  // Choosing an assignee rule clears designado_usuario_id, so a person picked under
  // USUARIO_ESPECIFICO doesn't stay in the draft behind another rule. An emptied count is stored
  // as undefined, which is how a draft marks a field that isn't filled. The waiting choice is a
  // boolean in the draft, shown as JA or DEPOIS only for the menu.
  return (
    <>
      <SearchableSelect
        name="formulario_destino_id"
        label={`${Form} destino`}
        options={options.formularios
          .filter(({ id }) => id !== ownForm.id)
          .map((record) => ({ value: record.id, label: codeAndName(record) }))}
        value={destinationId}
        placeholder={`Selecione ${phrase('a', form)}`}
        error={errors.formulario_destino_id}
        onChange={(id) => onChange(changeFormOfNewExecution(action, id, references))}
      />
      <SelectField
        name="aguardar_convergencia"
        label={`Quando criar ${phrase('a próxima', execution)}?`}
        choices={{ JA: 'Ao concluir esta tarefa', DEPOIS: 'Após concluir as tarefas relacionadas' }}
        value={action.aguardar_convergencia ? 'DEPOIS' : 'JA'}
        disabled={!destinationId}
        help={
          destinationId
            ? undefined
            : `Selecione ${phrase('a', form)} destino para configurar este comportamento.`
        }
        onChange={(moment) => onChange(toggleWaitForRelatedTasks(action, moment === 'DEPOIS', references))}
      />
      <SelectField
        name="programacao_modo"
        label={`Quando programar ${phrase('a nova', execution)}?`}
        choices={SCHEDULE_LABELS}
        value={parse(automationSchedule, action.programacao_modo)}
        help={
          action.programacao_modo === 'DEFINIR_FINALIZACAO'
            ? `Exige conexão de quem preenche ${phrase('a', form)} “${ownForm.nome}”.`
            : undefined
        }
        onChange={(mode) => onChange(changeActionSchedule(action, mode))}
      />
      {action.programacao_modo === 'APOS_PERIODO' && (
        <Stack direction="row" spacing={1}>
          <Box data-form-field="programacao_quantidade" sx={{ flex: 1 }}>
            <NumberField
              isWhole
              label="Quantidade"
              value={action.programacao_quantidade}
              error={errors.programacao_quantidade}
              unreadableText={INVALID_COUNT_TEXT}
              onChange={(count) => onChange({ ...action, programacao_quantidade: count ?? undefined })}
            />
          </Box>
          <Box sx={{ flex: 1 }}>
            <SelectField
              name="programacao_unidade"
              label="Unidade"
              choices={PERIOD_UNIT_LABELS}
              value={action.programacao_unidade}
              error={errors.programacao_unidade}
              onChange={(programacao_unidade) => onChange({ ...action, programacao_unidade })}
            />
          </Box>
        </Stack>
      )}
      {destinationId && action.aguardar_convergencia && <RelatedTaskCheckboxes {...props} />}
      {destinationId && (
        <div data-form-field="retornar_tarefa_anterior">
          <FormControlLabel
            label="Esta ação retorna para uma tarefa anterior"
            control={
              <Checkbox
                checked={action.retornar_tarefa_anterior === true}
                onChange={(_event, returns) => onChange(toggleReturnToEarlierTask(action, returns))}
              />
            }
          />
          <FormHelperText error={Boolean(errors.retornar_tarefa_anterior)}>
            Use com condição configurada para iniciar uma nova rodada do mesmo processo.
          </FormHelperText>
        </div>
      )}
      <SelectField
        name="designado_regra"
        label={`Designado ${phrase('da nova', execution)}`}
        choices={assigneeRuleLabels(words)}
        value={action.designado_regra}
        placeholder="Selecione o Designado"
        error={errors.designado_regra}
        onChange={(designado_regra) =>
          onChange({ ...action, designado_regra, designado_usuario_id: undefined })
        }
      />
      {action.designado_regra === 'USUARIO_ESPECIFICO' && (
        <SearchableSelect
          name="designado_usuario_id"
          label="Usuário específico"
          disabled={!destinationId}
          options={filterUsersAllowedForForm(options.usuarios, destinationId).map(
            ({ id, identificacao_label, nome }) => ({
              value: id,
              label: identificacao_label || nome,
            }),
          )}
          value={action.designado_usuario_id}
          placeholder="Selecione o usuário"
          error={errors.designado_usuario_id}
          onChange={(designado_usuario_id) => onChange({ ...action, designado_usuario_id })}
        />
      )}
      <FormControlLabel
        label={`Anexar PDF ${phrase('da', Execution)} de origem`}
        control={
          <Checkbox
            checked={action.anexar_pdf_origem === true}
            onChange={(_event, anexar_pdf_origem) => onChange({ ...action, anexar_pdf_origem })}
          />
        }
      />
    </>
  );
}

/**
 * Lists the forms whose tasks the new execution can wait for, given its destination. The parent
 * renders it only when there is a destination and aguardar_convergencia is on. The box of the form
 * being edited is disabled, so the user can't change whether its own task is awaited.
 */
function RelatedTaskCheckboxes({ action, references, onChange }: ActionFieldsProps) {
  // Read through getAwaitedFormIds instead of from the draft's own list, because a stored action
  // may name only its group and leave out the participants.
  const participants = getAwaitedFormIds(action, references);
  return (
    <FormGroup role="group" aria-label="Aguardar estas tarefas">
      <Typography variant="subtitle2">Aguardar estas tarefas</Typography>
      {convergenceCandidates(action.formulario_destino_id, references).map(({ form }) => (
        <FormControlLabel
          key={form.id}
          label={codeAndName(form)}
          disabled={form.id === references.form.id}
          control={
            <Checkbox
              checked={participants.includes(form.id)}
              onChange={(_event, isWaitedFor) =>
                onChange(toggleAwaitedForm(action, form.id, isWaitedFor, references))
              }
            />
          }
        />
      ))}
      <FormHelperText>
        Se uma dessas tarefas não for criada devido às condições da automação, ela não será aguardada.
      </FormHelperText>
    </FormGroup>
  );
}
