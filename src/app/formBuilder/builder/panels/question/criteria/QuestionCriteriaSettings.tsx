/*
 * Composes the criteria tab of a question from collapsible blocks. `QuestionCriteriaSettings`
 * chooses the blocks by the selected type, and each local component below it derives a one-line
 * summary from the unsaved values, so the main settings can be read while a block is closed.
 * Fields write back through `createFieldPropBuilders`, or through `change` where one input must
 * set several values or convert its own. Saving is left to the form around this component.
 */
import { Stack, TextField } from '@mui/material';
import type { QuestionRequestBody } from '../../../../../../form/authoring/structure';
import { questionTypeTraits } from '../../../../../../form/questionTypes';
import type { FormQuestion, QuestionTypeCode } from '../../../../../../form/records/formRecords';
import { formatNumberPtBr } from '../../../../../../text/numbers';
import { dateOnlyKey } from '../../../../../../text/time/dates';
import { DateField } from '../../../../../core/widgets/forms/fields/DateField';
import { NumberField } from '../../../../../core/widgets/forms/fields/NumberField';
import { SwitchWithHelp } from '../../../../../core/widgets/forms/fields/SwitchWithHelp';
import { CollapsibleSettings } from '../../CollapsibleSettings';
import { createFieldPropBuilders, type RecordEditing } from '../../createFieldPropBuilders';
import type { PanelTools } from '../../panelTools';
import { FileUploadSettings } from './FileUploadSettings';
import { NotaScaleSettings } from './NotaScaleSettings';
import { QuestionIllustrationSettings } from './QuestionIllustrationSettings';

interface QuestionCriteriaSettingsProps {
  editing: RecordEditing<QuestionRequestBody>;
  /** The selected type, even if it isn't saved yet. */
  type: QuestionTypeCode;
  /**
   * Needed for the illustration, which is handled with `tools` and apart from the edits in
   * `editing`.
   */
  question: FormQuestion;
  tools: PanelTools;
}

export function QuestionCriteriaSettings({ editing, type, question, tools }: QuestionCriteriaSettingsProps) {
  // Taken from the selected type, so the blocks switch as soon as the user picks another one.
  const { kind } = questionTypeTraits(type);
  // At most one of the rating, number and file blocks is meant for a type, while the others are
  // shown for every type. A block that disappears doesn't change the record by itself: its values
  // stay in `editing`.
  return (
    <Stack spacing={1}>
      <QuestionScoreSettings editing={editing} type={type} />
      {kind === 'rating' && <NotaScaleSettings {...editing} />}
      {kind === 'number' && <NumberLimitSettings {...editing} />}
      <RequiredPhotoSettings {...editing} />
      {type === 'ARQUIVO' && <FileUploadSettings {...editing} />}
      <QuestionIllustrationSettings question={question} tools={tools} />
    </Stack>
  );
}

/**
 * Needs the type next to `editing`, because the default value of a date question is picked in a
 * date field and that of other questions is typed as text.
 */
function QuestionScoreSettings({ editing, type }: Pick<QuestionCriteriaSettingsProps, 'editing' | 'type'>) {
  const { flag, number, optionalText } = createFieldPropBuilders(editing);
  const { pontua, peso, valor_padrao } = editing.values;
  const weight = `Peso ${formatNumberPtBr(peso)}`;
  // The three cases are tried in order. A question that scores shows its weight in brackets, even
  // a weight of 0; one that doesn't score shows a weight above 0 alone; only without either does
  // it read "Não pontua".
  const summary = pontua ? `Pontua (${weight})` : peso > 0 ? weight : 'Não pontua';
  // Props shared by both variants of the field, so label, state and binding can't drift apart.
  const defaultValue = { ...optionalText('valor_padrao'), label: 'Valor padrão (opcional)' };
  // The date variant sets `value` and `onChange` after the shared props and so replaces them.
  // Clearing the date stores null instead of an empty text, which keeps "no default" a single
  // value.
  return (
    <CollapsibleSettings title="Pontuação e Peso" summary={summary}>
      <SwitchWithHelp
        {...flag('pontua')}
        label="Pontua"
        caption="Considera esta pergunta no cálculo da pontuação final."
      />
      <NumberField
        {...number('peso', 0)}
        label="Peso da pergunta"
        caption="Peso maior aumenta a influência desta pergunta no cálculo da seção."
      />
      <SwitchWithHelp
        {...flag('permite_observacao')}
        label="Permite observação"
        caption="Permite que o operador adicione comentários em texto durante o preenchimento."
      />
      {questionTypeTraits(type).kind === 'date' ? (
        <DateField
          {...defaultValue}
          // an invalid date isn't shown, as the worker wouldn't see it either
          value={dateOnlyKey(valor_padrao)}
          onChange={(date) => editing.change({ valor_padrao: date || null })}
        />
      ) : (
        <TextField {...defaultValue} />
      )}
    </CollapsibleSettings>
  );
}

function NumberLimitSettings(editing: RecordEditing<QuestionRequestBody>) {
  const { flag, number } = createFieldPropBuilders(editing);
  const { valor_minimo: lowest, valor_maximo: highest } = editing.values;
  // Either bound is enough, and 0 counts as one. Without both, the summary says "Sem limites" and
  // `limits` isn't used.
  const isLimited = lowest != null || highest != null;
  // With a minimum of 0 and no maximum this gives "Min: 0 | Max: +∞". The fallback uses `??`, as
  // `||` would turn the 0 into an open bound.
  const limits = `Min: ${formatNumberPtBr(lowest ?? '-∞')} | Max: ${formatNumberPtBr(highest ?? '+∞')}`;
  return (
    <CollapsibleSettings title="Regras de Valores Numéricos" summary={isLimited ? limits : 'Sem limites'}>
      <SwitchWithHelp {...flag('permite_negativo')} label="Permitir negativos" />
      <SwitchWithHelp {...flag('permite_zero')} label="Permitir zero" />
      <NumberField {...number('valor_minimo', null)} label="Valor mínimo" />
      <NumberField {...number('valor_maximo', null)} label="Valor máximo" />
    </CollapsibleSettings>
  );
}

function RequiredPhotoSettings(editing: RecordEditing<QuestionRequestBody>) {
  const { disabled, change } = editing;
  const { flag, number } = createFieldPropBuilders(editing);
  const { exige_foto, minimo_fotos, maximo_fotos } = editing.values;
  // Uses `||` on purpose with the counts, unlike the limits above, because 0 stands for "not set"
  // here. Counts of 2 and 0 read "Exige foto (2 a ilimitadas)", and 0 and 3 read "Exige foto (1 a
  // 3)".
  const summary = exige_foto
    ? `Exige foto (${minimo_fotos || 1} a ${maximo_fotos || 'ilimitadas'})`
    : 'Não exige foto';
  // Combines the lock of the whole panel with the switch. It is placed after the spread in both
  // count fields, so it replaces the `disabled` that the builder supplies.
  const isOff = disabled || !exige_foto;
  // Switching the requirement off clears both counts in the same change as the flag, so no limits
  // remain behind locked fields. The keys of the count fields contain the flag, so they change in
  // the same step and the fields start again from the cleared values.
  return (
    <CollapsibleSettings title="Fotos e Evidências" summary={summary}>
      <SwitchWithHelp
        {...flag('exige_foto')}
        label="Exige foto"
        caption="Torna obrigatório o envio de fotos comprobatórias pelo operador."
        onChange={(isOn) => change({ exige_foto: isOn, ...(!isOn && { minimo_fotos: 0, maximo_fotos: 0 }) })}
      />
      <NumberField
        {...number('minimo_fotos', 0)}
        // remounts the field when photos are switched off, which discards an invalid text in it
        key={`min ${exige_foto}`}
        isWhole
        disabled={isOff}
        label="Mín. fotos"
      />
      <NumberField
        {...number('maximo_fotos', 0)}
        key={`max ${exige_foto}`}
        isWhole
        disabled={isOff}
        label="Máx. fotos"
        caption="0 = sem limite"
      />
    </CollapsibleSettings>
  );
}
