import { TextField } from '@mui/material';
import { questionTypeOf } from '../../../../form/formItems';
import type { AnswerInputProps } from '../cardProps';
import { fieldName, titleId } from '../fieldNames';
import { LongTextField } from './LongTextField';
import { useTypedField } from './useTypedField';

export function TextAnswer(props: AnswerInputProps) {
  const { question } = props;
  const field = { ...useTypedField(props, 'text'), name: fieldName(question, 'texto') };
  return questionTypeOf(question) === 'TEXTO_LONGO' ? (
    <LongTextField {...field} rows={3} aria-labelledby={titleId(question)} />
  ) : (
    <TextField {...field} fullWidth slotProps={{ htmlInput: { 'aria-labelledby': titleId(question) } }} />
  );
}
