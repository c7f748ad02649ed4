import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../../client/apiClient';
import { apiPath } from '../../../../../client/apiPath';
import type { FormSettings } from '../../../../../form/authoring/records';
import { capitalizeWord } from '../../../../../text/words/casing';
import { useAuth } from '../../../../core/session/authContext';
import { usePortalWords } from '../../../../core/vocabulary/usePortalNomenclature';
import { showErrorNotice } from '../../../../core/widgets/notices/notice';
import { automationQuery } from '../../automation/automationQueries';
import { CompletionAutomationLoader } from '../../automation/CompletionAutomationLoader';
import { PanelForm } from '../PanelForm';
import { PanelTabs } from '../PanelTabs';
import { type PanelTools, useRecordEdits } from '../useRecordEdits';
import { ExecutionSettings } from './ExecutionSettings';
import { formSettings, type SettingsErrors, sentSettings, settingsErrors } from './formSettings';
import { IdentitySettings } from './IdentitySettings';

interface FormPropertiesPanelProps extends PanelTools {
  /** Who may change automations need not have the right to change the form. */
  automationDisabled: boolean;
  onManageVisibility: () => void;
}

export function FormPropertiesPanel(props: FormPropertiesPanelProps) {
  const { automationDisabled, onManageVisibility, ...tools } = props;
  const { data, onDirtyChange } = tools;
  const { form } = data;
  const words = usePortalWords();
  const managesAutomation = useAuth().hasPermission('FORMULARIOS_AUTOMACOES_GERENCIAR');
  const automation = useQuery({ ...automationQuery(form.id), enabled: managesAutomation });
  const [errors, setErrors] = useState<SettingsErrors>({});
  const editing = useRecordEdits<FormSettings>(tools, {
    key: `form:${form.id}`,
    find: (newest) => formSettings(newest.form),
    save: (settings) => ApiClient.put(apiPath`/formularios/${form.id}`, sentSettings(settings)),
  });

  function change(changed: Partial<FormSettings>) {
    editing.change(changed);
    const isOther = ([field]: [string, string]) => !Object.hasOwn(changed, field);
    setErrors((current) => Object.fromEntries(Object.entries(current).filter(isOther)));
  }

  function save() {
    const found = settingsErrors(editing.values);
    setErrors(found);
    const [first] = Object.values(found);
    // the field that it stands under may be on the other tab
    if (first) showErrorNotice(first);
    else editing.save();
  }

  const ownForm = { ...editing, saveText: 'Salvar alterações', onSave: save };
  return (
    <PanelTabs
      label={`Propriedades gerais: ${words.Form}`}
      tabs={{
        general: {
          label: 'Geral',
          content: () => (
            <PanelForm {...ownForm}>
              <IdentitySettings editing={{ ...editing, change }} errors={errors} />
            </PanelForm>
          ),
        },
        execution: {
          label: capitalizeWord(words.Execution),
          content: () => (
            <PanelForm {...ownForm}>
              <ExecutionSettings editing={editing} form={form} onManageVisibility={onManageVisibility} />
            </PanelForm>
          ),
        },
        automation: {
          label: 'Automação',
          count: automation.data?.acoes.length || undefined,
          isHidden: !managesAutomation,
          content: () => (
            <CompletionAutomationLoader
              data={data}
              disabled={automationDisabled}
              onDirtyChange={onDirtyChange}
            />
          ),
        },
      }}
    />
  );
}
