/*
 * Renders the input for the value in a condition. getConditionValueField names the property of the
 * condition that holds the value, and the switch picks a matching input: number, yes or no, one
 * option, several options, date, time or text. Each input writes back to that same property in a
 * copy of the condition. All of them are marked as the form field "valor", so an error on the
 * value can be shown and focused whatever the input is.
 */
import { Checkbox, ListItemText, MenuItem, TextField } from '@mui/material';
import { activeQuestionOptions } from '../../../../../form/formItems';
import { DateField } from '../../../../core/widgets/forms/fields/DateField';
import { NumberField } from '../../../../core/widgets/forms/fields/NumberField';
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';
import type { AutomationReferences, ConditionDraft } from '../rules/actionDraft';
import { findConditionQuestion, getConditionValueField } from '../rules/conditions';
import { SelectField } from './SelectField';

interface ComparedValueProps {
  condition: ConditionDraft;
  questions: AutomationReferences['questions'];
  /**
   * One error is enough for all kinds of input, as only one of them is rendered at a time.
   */
  error: FieldErrors[string];
  onChange: (condition: ConditionDraft) => void;
}

/**
 * Input for the value with which the score or an answer is compared. The question's type determines the kind of field.
 */
export function ComparedValueField({ condition, questions, error, onChange }: ComparedValueProps) {
  const field = getConditionValueField(condition);
  const question = findConditionQuestion(condition, questions);
  // Without a matching question the list is empty, so the option fields are rendered with nothing
  // to choose.
  const options = question ? activeQuestionOptions(question) : [];
  switch (field) {
    // There is nothing to compare yet. ActionConditionFields disables the operator field in the
    // same case.
    case null:
      return null;
    // The wrapper carries the field's name for focusing. An emptied field is stored as undefined,
    // while 0 is kept, as ?? replaces only null and undefined.
    case 'valor_numero':
      return (
        <div data-form-field="valor">
          <NumberField
            label="Valor"
            value={condition.valor_numero}
            error={error}
            onChange={(number) => onChange({ ...condition, valor_numero: number ?? undefined })}
          />
        </div>
      );
    // The choices have text keys, so the boolean is converted both ways: false is shown as
    // "false", and choosing "false" compares unequal to "true" and is stored as false. An unset
    // value stays undefined and isn't mistaken for "Não".
    case 'valor_booleano':
      return (
        <SelectField
          name="valor"
          label="Valor"
          choices={{ true: 'Sim', false: 'Não' }}
          value={condition.valor_booleano?.toString()}
          placeholder="Selecione o valor"
          error={error}
          onChange={(value) => onChange({ ...condition, valor_booleano: value === 'true' })}
        />
      );
    case 'opcao_id':
      return (
        <SearchableSelect
          name="valor"
          label="Opção"
          options={options.map(({ id, descricao }) => ({ value: id, label: descricao }))}
          value={condition.opcao_id}
          placeholder="Selecione a opção"
          error={error}
          onChange={(opcao_id) => onChange({ ...condition, opcao_id })}
        />
      );
    case 'opcao_ids':
      return <ComparedOptionsField {...{ condition, options, error, onChange }} />;
    default: {
      // An unset value becomes an empty text, which keeps the input controlled from its first
      // render.
      const shared = {
        fullWidth: true,
        'data-form-field': 'valor',
        label: 'Valor',
        value: condition[field] ?? '',
        error: Boolean(error),
        helperText: error,
      };
      // Writes to the property named by field, so one handler serves date, time and text.
      const change = (value: string) => onChange({ ...condition, [field]: value });
      // the key discards an invalid text when another question is chosen
      if (field === 'valor_data') return <DateField key={question?.id} {...shared} onChange={change} />;
      return (
        <TextField
          {...shared}
          onChange={({ target }) => change(target.value)}
          {...(field === 'valor_hora' && { type: 'time', slotProps: { inputLabel: { shrink: true } } })}
        />
      );
    }
  }
}

interface ComparedOptionsProps extends Omit<ComparedValueProps, 'questions'> {
  options: ReturnType<typeof activeQuestionOptions>;
}

/**
 * Only ids that are still offered count as chosen. With options A, B and C and saved ids C and X,
 * the field shows C. Ticking A then stores C and A, so X disappears from the condition with the
 * first change but stays in it until then.
 */
function ComparedOptionsField({ condition, options, error, onChange }: ComparedOptionsProps) {
  // leaves out options that are no longer active, as the user couldn't deselect them
  const chosen = options.map(({ id }) => id).filter((id) => condition.opcao_ids?.includes(id));
  // The change handler wraps the value in an array and flattens it, which gives a list of ids
  // whether the select reports one text or an array.
  return (
    <TextField
      select
      fullWidth
      data-form-field="valor"
      label="Opções"
      value={chosen}
      error={Boolean(error)}
      helperText={error}
      onChange={({ target }) => onChange({ ...condition, opcao_ids: [target.value].flat() })}
      slotProps={{
        select: {
          multiple: true,
          // Shows the descriptions alone, without the checkboxes of the menu items. They appear in
          // the order of the options, not in the order in which they were ticked.
          renderValue: () =>
            options
              .filter(({ id }) => chosen.includes(id))
              .map(({ descricao }) => descricao)
              .join(', '),
        },
      }}
    >
      {options.map(({ id, descricao }) => (
        <MenuItem key={id} value={id} dense>
          <Checkbox checked={chosen.includes(id)} tabIndex={-1} />
          <ListItemText primary={descricao} />
        </MenuItem>
      ))}
    </TextField>
  );
}
