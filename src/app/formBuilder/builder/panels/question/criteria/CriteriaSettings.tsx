/*
 * Builds the blocks of settings that depend on how a question is answered and scored. The selected
 * type decides which blocks appear: rating, number and file questions get one of their own, while
 * score, photos and illustration are there for all types. The blocks read `editing.values` for
 * their summaries and write through `recordFieldProps` or `change`, so they share one unsaved
 * record. The illustration block is different, as it gets the question and the panel tools instead
 * of `editing`.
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
import type { PanelTools } from '../../panelTools';
import { type RecordEditing, recordFieldProps } from '../../recordFieldProps';
import { SettingsBlock } from '../../SettingsBlock';
import { FileSettings } from './FileSettings';
import { IllustrationSettings } from './IllustrationSettings';
import { NotaScaleSettings } from './NotaScaleSettings';

interface CriteriaSettingsProps {
  editing: RecordEditing<QuestionRequestBody>;
  /** The selected type, even if it isn't saved yet. */
  type: QuestionTypeCode;
  /**
   * Passed on to the illustration block only; the other blocks read the unsaved values in
   * `editing`.
   */
  question: FormQuestion;
  tools: PanelTools;
}

export function CriteriaSettings({ editing, type, question, tools }: CriteriaSettingsProps) {
  // `kind` groups types that share settings, whereas the file block below is tied to the single
  // code ARQUIVO.
  const { kind } = questionTypeTraits(type);
  // Spreading `editing` makes its members the props of a block, which is why those components take
  // a `RecordEditing` as their whole props.
  return (
    <Stack spacing={1}>
      <ScoreSettings editing={editing} type={type} />
      {kind === 'rating' && <NotaScaleSettings {...editing} />}
      {kind === 'number' && <NumberSettings {...editing} />}
      <PhotoSettings {...editing} />
      {type === 'ARQUIVO' && <FileSettings {...editing} />}
      <IllustrationSettings question={question} tools={tools} />
    </Stack>
  );
}

function ScoreSettings({ editing, type }: Pick<CriteriaSettingsProps, 'editing' | 'type'>) {
  const { flag, number, optionalText } = recordFieldProps(editing);
  const { pontua, peso, valor_padrao } = editing.values;
  const weight = `Peso ${formatNumberPtBr(peso)}`;
  // A weight is shown even if the question doesn't score, so that it isn't overlooked. With a
  // weight of 2 the summary is "Pontua (Peso 2)" when scoring is on and "Peso 2" when it is off;
  // with 0 and scoring off it is "Não pontua".
  const summary = pontua ? `Pontua (${weight})` : peso > 0 ? weight : 'Não pontua';
  const isDay = questionTypeTraits(type).kind === 'date';
  // Picks between two imported components, so the choice keeps its identity across renders and the
  // field keeps its focus while the user types. Creating a component here instead would remount it
  // on each render. Going from a date type to another kind does swap the component, which starts a
  // fresh field.
  const DefaultField = isDay ? DateField : TextField;
  return (
    <SettingsBlock title="Pontuação e Peso" summary={summary}>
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
      <DefaultField
        {...optionalText('valor_padrao')}
        label="Valor padrão (opcional)"
        // an invalid date isn't shown, as the worker wouldn't see it either
        {...(isDay && { value: dateOnlyKey(valor_padrao) })}
      />
    </SettingsBlock>
  );
}

function NumberSettings(editing: RecordEditing<QuestionRequestBody>) {
  const { flag, number } = recordFieldProps(editing);
  const { valor_minimo: lowest, valor_maximo: highest } = editing.values;
  // Compares with null instead of testing for truth, because 0 is a real limit. A minimum of 0
  // without a maximum counts as limited.
  const isLimited = lowest != null || highest != null;
  // A missing bound falls back to an infinity sign, so a range that is open on one side still
  // reads as a range.
  const limits = `Min: ${formatNumberPtBr(lowest ?? '-∞')} | Max: ${formatNumberPtBr(highest ?? '+∞')}`;
  return (
    <SettingsBlock title="Regras de Valores Numéricos" summary={isLimited ? limits : 'Sem limites'}>
      <SwitchWithHelp {...flag('permite_negativo')} label="Permitir negativos" />
      <SwitchWithHelp {...flag('permite_zero')} label="Permitir zero" />
      <NumberField {...number('valor_minimo', null)} label="Valor mínimo" />
      <NumberField {...number('valor_maximo', null)} label="Valor máximo" />
    </SettingsBlock>
  );
}

function PhotoSettings(editing: RecordEditing<QuestionRequestBody>) {
  const { disabled, change } = editing;
  const { flag, number } = recordFieldProps(editing);
  const { exige_foto, minimo_fotos, maximo_fotos } = editing.values;
  // Here 0 means "not set". With both counts at 0 the summary is "Exige foto (1 a ilimitadas)": at
  // least one photo is implied by the requirement, and no maximum applies.
  const summary = exige_foto
    ? `Exige foto (${minimo_fotos || 1} a ${maximo_fotos || 'ilimitadas'})`
    : 'Não exige foto';
  // The counts only matter while a photo is required, so they are locked otherwise, even for a
  // user who may edit.
  const isOff = disabled || !exige_foto;
  // The switch's own `onChange` comes after the spread and so replaces the one from `flag`.
  // Switching off sets the flag and both counts in one change: counts of 2 and 5 become 0 and 0.
  // Switching on leaves the counts as they are.
  return (
    <SettingsBlock title="Fotos e Evidências" summary={summary}>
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
    </SettingsBlock>
  );
}
