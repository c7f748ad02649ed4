/*
 * Two ways to choose among a question's options: tiles with radio buttons or check boxes, and a
 * native drop-down list. Both take the options from `listActiveOptions` and match them to the
 * draft with `isOptionChosen`. A choice goes into the draft first and is then saved at once,
 * without waiting for the field to lose focus.
 */
import { Stack, TextField } from '@mui/material';
import { isOptionChosen } from '../../../../../form/answers';
import { optionLabelWithPoints } from '../../../../../form/answerTexts';
import { answerValueFieldOf } from '../../../../../form/questionTypes';
import type { AnswerInputProps } from '../../cardProps';
import { questionFieldName, questionTitleId } from '../../fieldNames';
import { listActiveOptions, toggleOption } from './listActiveOptions';
import { OptionTile } from './OptionTile';

/** Radio buttons or check boxes for a question's options. */
export function ChoiceAnswerInput({ question, draft, disabled, onChange, onSaveField }: AnswerInputProps) {
  const isMultiple = answerValueFieldOf(question) === 'opcao_ids';
  // A single choice is wrapped in a list, so that the same check serves both kinds of question.
  const chosen = isMultiple ? draft.optionIds : [draft.optionId];
  return (
    <Stack spacing={1} role={isMultiple ? 'group' : 'radiogroup'} aria-labelledby={questionTitleId(question)}>
      {listActiveOptions(question).map((option) => (
        <OptionTile
          key={option.id}
          type={isMultiple ? 'checkbox' : 'radio'}
          name={questionFieldName(question, 'opcao')}
          value={option.id}
          label={optionLabelWithPoints(question, option)}
          checked={isOptionChosen(option, chosen)}
          disabled={disabled}
          onChange={() => {
            // Multiple choice passes on the whole new list: with “a” chosen, ticking “b” gives
            // “a”, “b”. A single choice replaces the former one.
            onChange(
              question,
              isMultiple ? { optionIds: toggleOption(option, draft) } : { optionId: option.id },
            );
            onSaveField(question);
          }}
        />
      ))}
    </Stack>
  );
}

/** Drop-down list of a question's options, in the phone's native style. */
export function DropdownAnswerInput({ question, draft, disabled, onChange, onSaveField }: AnswerInputProps) {
  // The chosen option is looked up in this list because the draft may hold the id of the option's
  // original. The list element needs the id that its own entries use, or it would show no choice.
  const options = listActiveOptions(question);
  return (
    <TextField
      select
      fullWidth
      label="Selecione"
      name={questionFieldName(question, 'opcao')}
      value={options.find((option) => isOptionChosen(option, [draft.optionId]))?.id ?? ''}
      disabled={disabled}
      onChange={({ target }) => {
        onChange(question, { optionId: target.value });
        onSaveField(question);
      }}
      slotProps={{ select: { native: true }, inputLabel: { shrink: draft.optionId !== '' } }}
    >
      <option value="" disabled hidden />
      {options.map((option) => (
        <option key={option.id} value={option.id}>
          {optionLabelWithPoints(question, option)}
        </option>
      ))}
    </TextField>
  );
}
