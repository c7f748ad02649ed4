/*
 * Shows the properties of one question in four tabs and saves them with a single request.
 * `useRecordEdits` holds the unsaved values here, above the tabs, so every tab edits or saves the
 * same record. The type selected in those values is resolved to its code first, and that code
 * decides which criteria appear, whether the options tab is shown and whether a rule has become
 * impossible. The options and rules editors get `tools` directly instead of `editing`.
 */
import { Box } from '@mui/material';
import { ApiClient } from '../../../../../client/apiClient';
import { apiPath } from '../../../../../client/apiPath';
import { toQuestionRequestBody } from '../../../../../form/authoring/structure';
import { questionTypeTraits } from '../../../../../form/questionTypes';
import type { FormQuestion } from '../../../../../form/records/formRecords';
import { isRuleImpossible } from '../../../../../form/rules/offlineSupport';
import { findQuestion, findSectionOfQuestion } from '../../builderItems';
import { PanelTabs } from '../PanelTabs';
import { PropertiesForm } from '../PropertiesForm';
import type { PanelTools } from '../panelTools';
import { useRecordEdits } from '../useRecordEdits';
import { QuestionCriteriaSettings } from './criteria/QuestionCriteriaSettings';
import { GeneralQuestionSettings } from './GeneralQuestionSettings';
import { QuestionOptionsEditor } from './options/QuestionOptionsEditor';
import { ConditionalRulesEditor } from './rules/ConditionalRulesEditor';

interface QuestionPropertiesPanelProps extends PanelTools {
  question: FormQuestion;
}

/**
 * `tools` collects all props except `question`, so it can be handed on whole to the hook and to
 * the nested editors.
 */
export function QuestionPropertiesPanel({ question, ...tools }: QuestionPropertiesPanelProps) {
  const { form, types } = tools.data;
  const editing = useRecordEdits(tools, {
    key: `question:${question.id}`,
    // Reads the question from the data passed in, not from the `question` prop, and gives a falsy
    // result if it isn't there. The section is looked up separately and spread last, so `secao_id`
    // names the section that holds the question in this data.
    find(data) {
      const found = findQuestion(data, question.id);
      return (
        found && { ...toQuestionRequestBody(found), secao_id: findSectionOfQuestion(data, question.id)?.id }
      );
    },
    // Sends the whole set of values, including those edited in other tabs.
    save: (values) => ApiClient.put(apiPath`/formularios/${form.id}/perguntas/${question.id}`, values),
  });
  // The edited values hold only the id of the type, while the checks below need its code. If the
  // id isn't in `types`, the code of the saved question is used.
  const chosenType = types.find(({ id }) => id === editing.values.tipo_pergunta_id);
  const type = chosenType?.codigo ?? question.tipo_pergunta_codigo;
  // A copy with the selected type, so that rules and options are judged by what the user has
  // chosen before it is saved. `question` itself stays unchanged.
  const edited = { ...question, tipo_pergunta_codigo: type };
  // One impossible rule is enough. A question without rules gives false.
  const breaksRule = question.rules.some((rule) => isRuleImpossible(edited, rule));
  // Used for the form in each tab, so its button saves the same edits wherever it is pressed.
  const ownForm = { ...editing, saveText: 'Salvar alterações da pergunta', onSave: editing.save };
  // the save button's form is below the list, as HTML doesn't allow a form around the forms in the list
  const saveBelowList = editing.dirty && (
    <Box sx={{ mt: 2 }}>
      <PropertiesForm {...ownForm} />
    </Box>
  );

  return (
    <PanelTabs
      label="Propriedades da pergunta"
      tabs={{
        general: {
          label: 'Geral',
          content: () => (
            <PropertiesForm {...ownForm}>
              <GeneralQuestionSettings {...{ editing, types, breaksRule }} />
            </PropertiesForm>
          ),
        },
        criteria: {
          label: 'Critérios & Mídia',
          // a change of type discards invalid texts in the fields, as other limits apply
          kind: type,
          content: () => (
            <PropertiesForm {...ownForm}>
              <QuestionCriteriaSettings editing={editing} type={type} question={question} tools={tools} />
            </PropertiesForm>
          ),
        },
        options: {
          label: 'Opções',
          count: question.options.length,
          isHidden: questionTypeTraits(type).kind !== 'choice',
          // Gets `edited`, so the editor works with the selected type, as does `isHidden` above:
          // choosing a type of another kind hides this tab before anything is saved.
          content: () => (
            <>
              <QuestionOptionsEditor question={edited} tools={tools} />
              {saveBelowList}
            </>
          ),
        },
        rules: {
          label: 'Regras',
          count: question.rules.length || undefined,
          countColor: 'primary',
          // The count above becomes undefined at 0, so no number is passed for a question without
          // rules, whereas the options tab passes its 0.
          content: () => (
            <>
              <ConditionalRulesEditor question={question} tools={tools} />
              {saveBelowList}
            </>
          ),
        },
      }}
    />
  );
}
