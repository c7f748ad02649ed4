import { TextField } from '@mui/material';
import { useEffect, useEffectEvent, useRef } from 'react';
import type { AnswerInputProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';
import { attachTimeCommitListener } from './timeCommits';

export function TimeAnswerInput({ question, draft, disabled, onChange, onSaveField }: AnswerInputProps) {
  const field = useRef<HTMLInputElement>(null);
  const commit = useEffectEvent((time: string) => {
    onChange(question, { time });
    onSaveField(question);
  });
  useEffect(
    () => (field.current ? attachTimeCommitListener(field.current, (time) => commit(time)) : undefined),
    [],
  );

  return (
    <TextField
      fullWidth
      type="time"
      name={questionFieldName(question, 'hora')}
      value={draft.time}
      disabled={disabled}
      inputRef={field}
      onChange={({ target }) => onChange(question, { time: target.value })}
      slotProps={{ htmlInput: { 'aria-labelledby': questionTitleId(question) } }}
    />
  );
}
