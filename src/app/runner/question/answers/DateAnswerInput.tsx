import { Button, Stack } from '@mui/material';
import { dateOnlyKey } from '../../../../text/time/dates';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import type { RunnerQuestionCardProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';
import { dateOrTimeProps } from './dateOrTimeProps';

export function DateAnswerInput(props: RunnerQuestionCardProps) {
  const { question, draft, disabled, answerStored, onChange, onSaveField } = props;
  const isSuggestion =
    !answerStored && draft.date !== '' && draft.date === dateOnlyKey(question.valor_padrao);
  return (
    <Stack spacing={1} sx={{ alignItems: 'flex-start' }}>
      <DateField
        {...dateOrTimeProps(props, 'date')}
        fullWidth
        name={questionFieldName(question, 'data')}
        helperText={isSuggestion && 'Data sugerida; ainda não gravada.'}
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
