/*
 * Edits one saved answer option: its text, order, points and active state. `useRecordEdits` holds
 * the edited values and is told how to find the option in builder data and how to save it. The
 * field props are built from the same editing object, so every field writes into one set of
 * values. Saving needs a change and a description that is not blank, while deleting is possible
 * without either.
 */
import DeleteIcon from '@mui/icons-material/Delete';
import SaveIcon from '@mui/icons-material/Save';
import { Paper, Stack, TextField } from '@mui/material';
import { ApiClient } from '../../../../../../client/apiClient';
import { apiPath } from '../../../../../../client/apiPath';
import { toOptionRequestBody } from '../../../../../../form/authoring/structure';
import { isYesOrNo } from '../../../../../../form/formItems';
import { answerValueFieldOf } from '../../../../../../form/questionTypes';
import type { FormOption, FormQuestion } from '../../../../../../form/records/formRecords';
import { ignoreSecondClick } from '../../../../../core/presses/secondClicks';
import { ActionButton } from '../../../../../core/widgets/ActionButton';
import { createSubmitHandler } from '../../../../../core/widgets/forms/createSubmitHandler';
import { NumberField } from '../../../../../core/widgets/forms/fields/NumberField';
import { SwitchWithHelp } from '../../../../../core/widgets/forms/fields/SwitchWithHelp';
import { InvalidFieldsProvider } from '../../../../../core/widgets/forms/invalidFields/InvalidFields';
import { findQuestion } from '../../../builderItems';
import { createFieldPropBuilders } from '../../createFieldPropBuilders';
import { DeletedItemWarning } from '../../DeletedItemWarning';
import type { PanelTools } from '../../panelTools';
import { useRecordEdits } from '../../useRecordEdits';

interface QuestionOptionEditorProps {
  question: FormQuestion;
  option: FormOption;
  /**
   * Shows the deletion warning above fields that stay on screen.
   */
  isDeleted: boolean;
  tools: PanelTools;
}

export function QuestionOptionEditor({ question, option, isDeleted, tools }: QuestionOptionEditorProps) {
  const path = apiPath`/formularios/${tools.data.form.id}/perguntas/${question.id}/opcoes/${option.id}`;
  // The `option:` prefix keeps this key apart from the `rule:` keys that rule editors use with the
  // same hook.
  const editing = useRecordEdits(tools, {
    key: `option:${option.id}`,
    // Finds the option by id in the data it is given, not in the props, and returns undefined when
    // the question or the option is no longer there. The result is converted exactly like `last`,
    // so both have the shape of the edited values.
    find(data) {
      const options = findQuestion(data, question.id)?.options;
      const found = options?.find(({ id }) => id === option.id);
      return found && toOptionRequestBody(found);
    },
    last: toOptionRequestBody(option),
    // Spaces around the description are removed only in the request: " Sim " is sent as "Sim".
    save: (values) => ApiClient.put(path, { ...values, descricao: values.descricao.trim() }),
  });
  // `save` runs on form submit. `remove` gets the same path that `save` uses, and
  // `ignoreSecondClick` sits in the capture phase of the delete button so that it runs before the
  // click handler.
  const { values, dirty, disabled, save, remove } = editing;
  const { text, number, flag } = createFieldPropBuilders(editing);
  // True for an active option of a yes-or-no question whose text is neither yes nor no. It reads
  // the edited values rather than the saved option, so the hint comes and goes while the user
  // types, and switching the option off hides it.
  const isUnused =
    values.ativa && answerValueFieldOf(question) === 'valor_booleano' && !isYesOrNo(values.descricao);
  // Undefined means no hint below the description.
  const help = isUnused
    ? 'Quem preenche só vê “Sim” e “Não”: esta opção não vale pontos nem aciona regras.'
    : undefined;

  return (
    <Paper
      variant="outlined"
      component="form"
      noValidate
      aria-label={`Opção ${option.descricao}`}
      onSubmit={createSubmitHandler(save)}
      sx={{ p: 1.5, bgcolor: dirty ? 'action.hover' : undefined }}
    >
      {isDeleted && <DeletedItemWarning />}
      <TextField {...text('descricao', help)} size="small" label="Descrição da opção" />
      <Stack direction="row" spacing={1} sx={{ mt: 1.5 }}>
        <InvalidFieldsProvider invalidFields={editing.unread}>
          <NumberField {...number('ordem', 0)} size="small" label="Ordem" />
          <NumberField {...number('pontuacao', 0)} size="small" label="Pontos" />
        </InvalidFieldsProvider>
      </Stack>
      <Stack direction="row" sx={{ mt: 0.5, alignItems: 'center', justifyContent: 'space-between' }}>
        <SwitchWithHelp {...flag('ativa')} label="Ativa" />
        <Stack direction="row">
          <ActionButton
            type="submit"
            label="Salvar opção"
            color="primary"
            disabled={disabled || !dirty || !values.descricao.trim()}
          >
            <SaveIcon />
          </ActionButton>
          <ActionButton
            label="Excluir opção"
            color="error"
            disabled={disabled}
            onClickCapture={ignoreSecondClick}
            onClick={() => remove(path)}
          >
            <DeleteIcon />
          </ActionButton>
        </Stack>
      </Stack>
    </Paper>
  );
}
