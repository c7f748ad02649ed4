import { Button, Stack } from '@mui/material';
import { INCOMPLETE } from '../../../../form/filling/answerDraft';
import { dateOnlyKey, isValidIsoDate } from '../../../../text/time/dates';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import type { RunnerQuestionCardProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';

export function DateAnswerInput(props: RunnerQuestionCardProps) {
  const { question, draft, disabled, answerStored, onChange, onSaveField } = props;
  const isSuggestion =
    !answerStored && draft.date !== '' && draft.date === dateOnlyKey(question.valor_padrao);

  function enter(date: string, isUnreadable: boolean) {
    const entered = isUnreadable ? INCOMPLETE : date;
    // typing the suggested date answers the question
    if (entered === draft.date && !isSuggestion) return;
    onChange(question, { date: entered });
    // while a year is typed, the browser's own field holds one like 0002
    if (entered === '' || isValidIsoDate(entered)) onSaveField(question);
  }

  return (
    <Stack spacing={1} sx={{ alignItems: 'flex-start' }}>
      <DateField
        fullWidth
        disabled={disabled}
        // INCOMPLETE is no date, and the field still holds what was typed
        value={draft.date === INCOMPLETE ? '' : draft.date}
        onChange={enter}
        name={questionFieldName(question, 'data')}
        helperText={isSuggestion && 'Data sugerida; ainda não gravada.'}
        htmlInput={{ 'aria-labelledby': questionTitleId(question) }}
      />
      {isSuggestion && !disabled && (
        <Button variant="outlined" onClick={() => enter(draft.date, false)}>
          Salvar data exibida
        </Button>
      )}
    </Stack>
  );
}
