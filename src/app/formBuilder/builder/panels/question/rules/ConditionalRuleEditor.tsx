/*
 * Shows one saved rule of a question as a collapsible block with a form inside. `useRecordEdits`
 * holds the edited values, and its editing object feeds both the fields here and
 * ConditionalRuleFields, so all of them write into one set of values. The title and the active
 * chip follow the edits, whereas the explanation and the warning about impossible answers describe
 * the rule as it was passed in. Saving needs a change and a complete rule.
 */
import { Button, Chip, Stack, TextField, Typography } from '@mui/material';
import { ApiClient } from '../../../../../../client/apiClient';
import { apiPath } from '../../../../../../client/apiPath';
import type { FormQuestion, FormRule } from '../../../../../../form/records/formRecords';
import { isRuleImpossible } from '../../../../../../form/rules/offlineSupport';
import { ignoreSecondClick } from '../../../../../core/presses/secondClicks';
import { createSubmitHandler } from '../../../../../core/widgets/forms/createSubmitHandler';
import { SwitchWithHelp } from '../../../../../core/widgets/forms/fields/SwitchWithHelp';
import { InvalidFieldsProvider } from '../../../../../core/widgets/forms/invalidFields/InvalidFields';
import { findQuestion } from '../../../builderItems';
import { CollapsibleSettings } from '../../CollapsibleSettings';
import { createFieldPropBuilders } from '../../createFieldPropBuilders';
import { DeletedItemWarning } from '../../DeletedItemWarning';
import type { PanelTools } from '../../panelTools';
import { useRecordEdits } from '../../useRecordEdits';
import { ConditionalRuleFields } from './ConditionalRuleFields';
import { buildRuleRequest, isRuleComplete, ruleSummary, toRuleValues } from './ruleValues';

interface ConditionalRuleEditorProps {
  rule: FormRule;
  /** Position in the list, shown while the rule has no name. */
  number: number;
  /**
   * Question the rule belongs to; its id is part of the address for saving and deleting.
   */
  source: FormQuestion;
  isDeleted: boolean;
  tools: PanelTools;
}

export function ConditionalRuleEditor(props: ConditionalRuleEditorProps) {
  const { rule, number, source, isDeleted, tools } = props;
  const { data } = tools;
  const path = apiPath`/formularios/${data.form.id}/perguntas/${source.id}/regras/${rule.id}`;
  // The rule's id in the key keeps the edits of several rules in one panel apart.
  const editing = useRecordEdits(tools, {
    key: `rule:${rule.id}`,
    // Searches the data passed in, not the `source` prop, which may describe an earlier state.
    // Undefined is returned when the question or the rule is gone.
    find(newest) {
      const rules = findQuestion(newest, source.id)?.rules;
      const found = rules?.find(({ id }) => id === rule.id);
      return found && toRuleValues(found);
    },
    last: toRuleValues(rule),
    // `buildRuleRequest` nulls the fields that do not fit the chosen type of rule, so a section
    // picked earlier is not sent along with a rule about a question.
    save: (values) => ApiClient.put(path, buildRuleRequest(values)),
  });
  // `isRuleComplete` checks these values against the current form data. A rule whose option or
  // destination was deleted therefore cannot be saved until another one is picked, even if only
  // its name was changed.
  const { values, dirty, disabled, save, remove } = editing;
  // Name and description may be left empty, hence `optionalText` instead of `text`.
  const { optionalText, flag } = createFieldPropBuilders(editing);

  // A name that is null or only spaces falls back to the position, so the third rule is titled
  // "Regra 3". The title uses the edited name and changes while the user types.
  return (
    <CollapsibleSettings
      title={values.nome?.trim() || `Regra ${number}`}
      summary={
        <>
          <Chip
            size="small"
            color={values.ativa ? 'success' : 'default'}
            label={values.ativa ? 'Ativa' : 'Inativa'}
          />
          {dirty && <Chip size="small" color="warning" label="Pendente" />}
          {isRuleImpossible(source, rule) && (
            <Typography variant="body2" color="warning">
              Nenhuma resposta atende mais a esta regra. Com ela ativa, só é possível preencher com conexão.
            </Typography>
          )}
        </>
      }
      explanation={ruleSummary(data, source, rule)}
      isPending={dirty}
    >
      <Stack component="form" noValidate spacing={1.5} onSubmit={createSubmitHandler(save)}>
        {isDeleted && <DeletedItemWarning />}
        <TextField {...optionalText('nome')} size="small" label="Nome" />
        <TextField {...optionalText('descricao')} size="small" multiline minRows={2} label="Descrição" />
        <InvalidFieldsProvider invalidFields={editing.unread}>
          <ConditionalRuleFields editing={editing} source={source} data={data} />
        </InvalidFieldsProvider>
        <SwitchWithHelp {...flag('ativa')} label="Ativa" />
        <Stack direction="row" sx={{ justifyContent: 'space-between' }}>
          <Button
            variant="outlined"
            color="error"
            disabled={disabled}
            onClickCapture={ignoreSecondClick}
            onClick={() => remove(path)}
          >
            Excluir
          </Button>
          <Button
            type="submit"
            variant="contained"
            disabled={disabled || !dirty || !isRuleComplete(data, source, values)}
          >
            Salvar
          </Button>
        </Stack>
      </Stack>
    </CollapsibleSettings>
  );
}
