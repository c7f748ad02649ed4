/*
 * Shows the properties of the whole form in tabs. The general and execution tabs are two views of
 * one set of edits, held here, so that saving in either tab sends the edits of both. The
 * automation tab stands apart: it has its own loader, disabled state and permission.
 */
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../../client/apiClient';
import { apiPath } from '../../../../../client/apiPath';
import type { FormSettings } from '../../../../../form/authoring/records';
import { useAuth } from '../../../../core/session/authContext';
import { usePortalWords } from '../../../../core/vocabulary/usePortalWords';
import { formAutomationQuery } from '../../automation/automationQueries';
import { CompletionAutomationLoader } from '../../automation/CompletionAutomationLoader';
import { PanelTabs } from '../PanelTabs';
import { PropertiesForm } from '../PropertiesForm';
import type { PanelTools } from '../panelTools';
import { useRecordEdits } from '../useRecordEdits';
import { FormExecutionSettings } from './FormExecutionSettings';
import { buildFormSettingsRequest, toFormSettings, validateFormSettings } from './formSettings';
import { GeneralFormSettings } from './GeneralFormSettings';

interface FormPropertiesPanelProps extends PanelTools {
  /** Separate from `disabled`, as editing automations needs another permission than editing the form. */
  automationDisabled: boolean;
  onManageVisibility: () => void;
}

export function FormPropertiesPanel(props: FormPropertiesPanelProps) {
  const { automationDisabled, onManageVisibility, ...tools } = props;
  const { form } = tools.data;
  const words = usePortalWords();
  // Decides both whether the automation is requested and whether its tab is offered.
  const managesAutomation = useAuth().hasPermission('FORMULARIOS_AUTOMACOES_GERENCIAR');
  // Needed here only for the number on the tab. No request is sent without the permission, and a
  // count of 0 becomes undefined, which hides the chip.
  const automation = useQuery({ ...formAutomationQuery(form.id), enabled: managesAutomation });
  // Kept above the tabs, as both forms need the same values, errors and `dirty` state.
  const editing = useRecordEdits<FormSettings>(tools, {
    key: `form:${form.id}`,
    // Reduces the loaded form to its editable settings, so that they have the same shape as the
    // edits.
    find: (newest) => toFormSettings(newest.form),
    save: (settings) => ApiClient.put(apiPath`/formularios/${form.id}`, buildFormSettingsRequest(settings)),
    check: validateFormSettings,
  });

  // Spread into both forms, so each button is enabled by an edit in either tab.
  const ownForm = { ...editing, saveText: 'Salvar alterações', onSave: editing.save };
  return (
    <PanelTabs
      label={`Propriedades gerais: ${words.Form}`}
      tabs={{
        general: {
          label: 'Geral',
          // A function, so that `PanelTabs` can put off rendering the fields until the tab is
          // opened.
          content: () => (
            <PropertiesForm {...ownForm}>
              <GeneralFormSettings {...editing} />
            </PropertiesForm>
          ),
        },
        execution: {
          label: words.Execution,
          content: () => (
            <PropertiesForm {...ownForm}>
              <FormExecutionSettings editing={editing} form={form} onManageVisibility={onManageVisibility} />
            </PropertiesForm>
          ),
        },
        automation: {
          label: 'Automação',
          count: automation.data?.acoes.length || undefined,
          isHidden: !managesAutomation,
          // `disabled` comes after the spread to replace the value in `tools`, which applies to
          // editing the form.
          content: () => <CompletionAutomationLoader {...tools} disabled={automationDisabled} />,
        },
      }}
    />
  );
}
