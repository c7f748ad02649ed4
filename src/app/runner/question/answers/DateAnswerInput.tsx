import { Button, Stack } from '@mui/material';
import { INCOMPLETE } from '../../../../form/filling/answerDraft';
import { dateOnlyKey } from '../../../../text/time/dates';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import type { RunnerQuestionCardProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';

export function DateAnswerInput(props: RunnerQuestionCardProps) {
  const { question, draft, disabled, answerStored, onChange, onSaveField } = props;
  const isSuggestion =
    !answerStored && draft.date !== '' && draft.date === dateOnlyKey(question.valor_padrao);

  /** Also answers the question if the date is the suggested one, which otherwise counts as missing. */
  function enter(date: string) {
    onChange(question, { date });
    onSaveField(question);
  }

  return (
    <Stack spacing={1} sx={{ alignItems: 'flex-start' }}>
      <DateField
        fullWidth
        disabled={disabled}
        // INCOMPLETE is no date, and the field still holds what was typed
        value={draft.date === INCOMPLETE ? '' : draft.date}
        onChange={(date, isUnreadable) => onChange(question, { date: isUnreadable ? INCOMPLETE : date })}
        onEntered={enter}
        name={questionFieldName(question, 'data')}
        helperText={isSuggestion && 'Data sugerida; ainda não gravada.'}
        htmlInput={{ 'aria-labelledby': questionTitleId(question) }}
      />
      {isSuggestion && !disabled && (
        <Button variant="outlined" onClick={() => enter(draft.date)}>
          Salvar data exibida
        </Button>
      )}
    </Stack>
  );
}
