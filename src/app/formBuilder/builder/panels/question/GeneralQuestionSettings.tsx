/*
 * Renders the general fields of a question: title, description, type and three switches that sit
 * in a collapsible block. It holds no state of its own. Values are read from `editing`, and the
 * prop builders made from the same object bind each field to it, so edits end up in the record
 * that the parent saves. The parent also works out `breaksRule`, which only changes the help text
 * under the type field.
 */
import { MenuItem, TextField } from '@mui/material';
import type { QuestionTypeRecord } from '../../../../../form/authoring/records';
import type { QuestionRequestBody } from '../../../../../form/authoring/structure';
import { phrase } from '../../../../../text/words/agreement';
import { usePortalWords } from '../../../../core/vocabulary/usePortalWords';
import { SwitchWithHelp } from '../../../../core/widgets/forms/fields/SwitchWithHelp';
import { LongTextField } from '../../../../runner/question/answers/LongTextField';
import { questionTypeLabel } from '../../../questionTypes/questionTypeLabels';
import { CollapsibleSettings } from '../CollapsibleSettings';
import { createFieldPropBuilders, type RecordEditing } from '../createFieldPropBuilders';

interface GeneralQuestionSettingsProps {
  /**
   * Shared with the other tabs of the panel, so a change made here is saved together with theirs.
   */
  editing: RecordEditing<QuestionRequestBody>;
  /**
   * The choices of the type field. The field stores the `id` of a type, not its code; the panel
   * looks up the code from that id.
   */
  types: QuestionTypeRecord[];
  /** Whether a rule of the question doesn't work, perhaps because of the selected type. */
  breaksRule: boolean;
}

export function GeneralQuestionSettings({ editing, types, breaksRule }: GeneralQuestionSettingsProps) {
  const { execution } = usePortalWords();
  const { text, optionalText, flag } = createFieldPropBuilders(editing);
  const { obrigatoria, ativa, exibir_no_pdf } = editing.values;
  // Shows the state of the switches in one line, built from the unsaved values. With the first two
  // on and the last off it reads "Obrigatória • Ativa • Sem PDF".
  const summary = [
    obrigatoria ? 'Obrigatória' : 'Opcional',
    ativa ? 'Ativa' : 'Inativa',
    exibir_no_pdf ? 'No PDF' : 'Sem PDF',
  ].join(' • ');

  // Shown at the type field because selecting another type can make a rule impossible. It is a
  // hint only: nothing here blocks the selection or the saving. While no rule is broken it is
  // undefined, so no help text is passed.
  const typeHelp = breaksRule
    ? 'Alguma regra desta pergunta não funciona mais. Confira as regras.'
    : undefined;
  return (
    <>
      <TextField {...text('titulo')} label="Título" />
      <LongTextField {...optionalText('descricao')} label="Descrição" rows={2} />
      <TextField {...text('tipo_pergunta_id', typeHelp)} select label="Tipo de pergunta">
        {types.map((type) => (
          <MenuItem key={type.id} value={type.id}>
            {questionTypeLabel(type)}
          </MenuItem>
        ))}
      </TextField>
      <CollapsibleSettings title="Controles de Exibição" summary={summary}>
        <SwitchWithHelp
          {...flag('obrigatoria')}
          label="Obrigatória"
          caption="O preenchimento desta pergunta é obrigatório para concluir."
        />
        <SwitchWithHelp
          {...flag('ativa')}
          label="Ativa"
          caption="Pergunta visível e habilitada para preenchimento."
        />
        <SwitchWithHelp
          {...flag('exibir_no_pdf')}
          label="Exibir no PDF"
          caption={`Define se esta pergunta será incluída no relatório em PDF ${phrase('da', execution)}.`}
        />
      </CollapsibleSettings>
    </>
  );
}
