import { TextField } from '@mui/material';
import { useEffect, useEffectEvent, useRef } from 'react';
import type { AnswerInputProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';
import { dateOrTimeProps } from './dateOrTimeProps';
import { attachTimeCommitListener } from './timeCommits';

export function TimeAnswerInput(props: AnswerInputProps) {
  const { question, onChange, onSaveField } = props;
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
      {...dateOrTimeProps(props, 'time')}
      fullWidth
      type="time"
      name={questionFieldName(question, 'hora')}
      inputRef={field}
      slotProps={{ htmlInput: { 'aria-labelledby': questionTitleId(question) } }}
    />
  );
}
