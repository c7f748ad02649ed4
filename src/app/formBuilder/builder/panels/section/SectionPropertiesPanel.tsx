import { TextField } from '@mui/material';
import { ApiClient } from '../../../../../client/apiClient';
import { apiPath } from '../../../../../client/apiPath';
import { type SectionRequestBody, toSectionRequestBody } from '../../../../../form/authoring/structure';
import type { FormSection } from '../../../../../form/records/formRecords';
import { phrase } from '../../../../../text/words/agreement';
import { usePortalWords } from '../../../../core/vocabulary/usePortalWords';
import { NumberField } from '../../../../core/widgets/forms/fields/NumberField';
import { SwitchWithHelp } from '../../../../core/widgets/forms/fields/SwitchWithHelp';
import { LongTextField } from '../../../../runner/question/answers/LongTextField';
import { findSection } from '../../builderItems';
import { createFieldPropBuilders } from '../createFieldPropBuilders';
import { PropertiesForm } from '../PropertiesForm';
import type { PanelTools } from '../panelTools';
import { useRecordEdits } from '../useRecordEdits';

interface SectionPropertiesPanelProps extends PanelTools {
  section: FormSection;
  onSaved: () => void;
}

export function SectionPropertiesPanel({ section, onSaved, ...tools }: SectionPropertiesPanelProps) {
  const { execution } = usePortalWords();
  const editing = useRecordEdits<SectionRequestBody>(tools, {
    key: `section:${section.id}`,
    find(data) {
      const found = findSection(data, section.id);
      return found && toSectionRequestBody(found);
    },
    save: (values) => ApiClient.put(apiPath`/formularios/${tools.data.form.id}/secoes/${section.id}`, values),
  });
  const { text, optionalText, number, flag } = createFieldPropBuilders(editing);

  async function save() {
    if (await editing.save()) onSaved();
  }

  return (
    <PropertiesForm {...editing} saveText="Salvar seção" onSave={save}>
      <TextField {...text('nome')} label="Nome" />
      <LongTextField {...optionalText('descricao')} label="Descrição" rows={2} />
      <NumberField
        {...number('peso', 0)}
        label="Peso da seção"
        caption="Peso maior aumenta a influência desta seção no cálculo final."
      />
      <SwitchWithHelp {...flag('ativa')} label="Ativa" />
      <SwitchWithHelp
        {...flag('nova_pagina')}
        label={`Iniciar nova página ${phrase('na', execution)}`}
        caption="Quando ativa, esta seção começa uma nova etapa durante o preenchimento."
      />
    </PropertiesForm>
  );
}
