import { Button, Stack } from '@mui/material';
import { useState } from 'react';
import { INCOMPLETE } from '../../../../form/filling/answerDraft';
import { dateOnlyKey } from '../../../../text/time/dates';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import type { RunnerQuestionCardProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';

export function DateAnswerInput(props: RunnerQuestionCardProps) {
  const { question, draft, disabled, answerStored, onChange, onSaveField } = props;
  const suggestion = dateOnlyKey(question.valor_padrao);
  const isSuggested = (date: string) => !answerStored && date !== '' && date === suggestion;
  /** Value of the field while its text is no date: the draft then only says that it is incomplete. */
  const [reported, setReported] = useState('');

  function change(date: string, isUnreadable: boolean) {
    setReported(date);
    onChange(question, { date: isUnreadable ? INCOMPLETE : date });
    // typing the suggested date answers the question, but is no change that would be saved on leaving the form
    if (isSuggested(date) && !isUnreadable) onSaveField(question);
  }

  function enter(date: string) {
    onChange(question, { date });
    onSaveField(question);
  }

  return (
    <Stack spacing={1} sx={{ alignItems: 'flex-start' }}>
      <DateField
        fullWidth
        disabled={disabled}
        value={draft.date === INCOMPLETE ? reported : draft.date}
        onChange={change}
        onEntered={enter}
        name={questionFieldName(question, 'data')}
        helperText={isSuggested(draft.date) && 'Data sugerida; ainda não gravada.'}
        htmlInput={{ 'aria-labelledby': questionTitleId(question) }}
      />
      {isSuggested(draft.date) && !disabled && (
        <Button variant="outlined" onClick={() => enter(draft.date)}>
          Salvar data exibida
        </Button>
      )}
    </Stack>
  );
}
