import { Button, Stack } from '@mui/material';
import { dateOnlyKey, isValidIsoDate } from '../../../../text/time/dates';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import type { RunnerQuestionCardProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';

export function DateAnswerInput(props: RunnerQuestionCardProps) {
  const { question, draft, disabled, answerStored, onChange, onSaveField } = props;
  const isSuggestion =
    !answerStored && draft.date !== '' && draft.date === dateOnlyKey(question.valor_padrao);
  return (
    <Stack spacing={1} sx={{ alignItems: 'flex-start' }}>
      <DateField
        fullWidth
        name={questionFieldName(question, 'data')}
        value={draft.date}
        disabled={disabled}
        helperText={isSuggestion && 'Data sugerida; ainda não gravada.'}
        onChange={({ target }) => {
          onChange(question, { date: target.value });
          if (isCompleteDate(target as HTMLInputElement)) onSaveField(question);
        }}
        slotProps={{ htmlInput: { 'aria-labelledby': questionTitleId(question) } }}
      />
      {isSuggestion && !disabled && (
        <Button
          variant="outlined"
          onClick={() => {
            // enters the suggested date like a typed one, so that it no longer counts as missing
            onChange(question, { date: draft.date });
            onSaveField(question);
          }}
        >
          Salvar data exibida
        </Button>
      )}
    </Stack>
  );
}

/** Whether the date is complete: while it is typed on a keyboard, the field is invalid or holds a year like 0002. */
function isCompleteDate({ value, validity }: HTMLInputElement): boolean {
  return value === '' ? !validity.badInput : isValidIsoDate(value) && value >= '1000';
}
