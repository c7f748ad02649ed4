/*
 * Offers a one-line and a multi-line text input that share one hook for their behaviour. The hook
 * joins the draft's text, the typing handlers and the check of the answer into props that either
 * field can spread.
 */
import { TextField } from '@mui/material';
import { typingMistake } from '../../../../form/answerChecks';
import type { AnswerInputProps } from '../cardProps';
import { fieldName, titleId } from '../fieldNames';
import { LongTextField } from './LongTextField';
import { useFreeText, useTypedField } from './useTypedField';

export function TextAnswer(props: AnswerInputProps) {
  const field = useTextField(props);
  const slotProps = { htmlInput: { 'aria-labelledby': titleId(props.question) } };
  return <TextField {...field} fullWidth slotProps={slotProps} />;
}

export function LongTextAnswer(props: AnswerInputProps) {
  return <LongTextField {...useTextField(props)} rows={3} aria-labelledby={titleId(props.question)} />;
}

function useTextField(props: AnswerInputProps) {
  const { question, draft } = props;
  const mistake = typingMistake(question, draft);
  // The value is taken out so that it reaches the field only through what `useFreeText` makes of
  // it.
  const { value, ...typed } = useTypedField(props, 'text');
  return {
    ...typed,
    ...useFreeText(value),
    name: fieldName(question, 'texto'),
    error: mistake !== null,
    helperText: mistake,
  };
}
