import { TextField } from '@mui/material';
import { typingMistake } from '../../../../form/answerChecks';
import type { AnswerInputProps } from '../cardProps';
import { fieldName, titleId } from '../fieldNames';
import { LongTextField } from './LongTextField';
import { useFreeText, useTypedField } from './useTypedField';

export function TextAnswer(props: AnswerInputProps) {
  const { question, draft } = props;
  const mistake = typingMistake(question, draft);
  const { value, ...typed } = useTypedField(props, 'text');
  const field = {
    ...typed,
    ...useFreeText(value),
    name: fieldName(question, 'texto'),
    error: mistake !== null,
    helperText: mistake,
  };
  return question.tipo_pergunta_codigo === 'TEXTO_LONGO' ? (
    <LongTextField {...field} rows={3} aria-labelledby={titleId(question)} />
  ) : (
    <TextField {...field} fullWidth slotProps={{ htmlInput: { 'aria-labelledby': titleId(question) } }} />
  );
}
