/*
 * Time input with two ways out. A listener on the DOM element commits a finished time, which
 * updates the draft and saves it. React's change and blur events go through `read`, which keeps
 * the draft in step with the field but saves only when the field has been emptied.
 */
import { TextField } from '@mui/material';
import { type SyntheticEvent, useEffect, useEffectEvent, useRef } from 'react';
import { INCOMPLETE } from '../../../../form/filling/answerDraft';
import type { AnswerInputProps } from '../cardProps';
import { questionFieldName, questionTitleId } from '../fieldNames';
import { attachTimeCommitListener } from './timeCommits';

export function TimeAnswerInput({ question, draft, disabled, onChange, onSaveField }: AnswerInputProps) {
  const field = useRef<HTMLInputElement>(null);
  // An effect event sees the question and callbacks of the latest render, although the listener is
  // attached only once.
  const commit = useEffectEvent((time: string) => {
    // The draft comes first, as the save is given only the question and not the time.
    onChange(question, { time });
    onSaveField(question);
  });
  useEffect(
    () => (field.current ? attachTimeCommitListener(field.current, (time) => commit(time)) : undefined),
    [],
  );

  function read({ target }: SyntheticEvent) {
    const { value, validity } = target as HTMLInputElement;
    // For half a time the browser reports an empty value. `badInput` tells it apart from a cleared
    // field, which would otherwise be saved as an empty answer.
    const time = validity.badInput ? INCOMPLETE : value;
    // Blur often repeats what a change event has already reported; this keeps it from changing the
    // draft or saving again.
    if (time === draft.time) return;
    onChange(question, { time });
    if (time === '') onSaveField(question);
  }

  return (
    <TextField
      fullWidth
      type="time"
      disabled={disabled}
      // for an empty text, React leaves half a time in the field
      value={draft.time === INCOMPLETE ? '' : draft.time}
      onChange={read}
      // browsers fire no change event for half a time in an empty field
      onBlur={read}
      name={questionFieldName(question, 'hora')}
      inputRef={field}
      slotProps={{ htmlInput: { 'aria-labelledby': questionTitleId(question) } }}
    />
  );
}
