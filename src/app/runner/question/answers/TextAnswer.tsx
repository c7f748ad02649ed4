import { TextField } from '@mui/material';
import { questionTypeOf } from '../../../../form/formItems';
import type { AnswerInputProps } from '../cardProps';
import { fieldName, titleId } from '../fieldNames';
import { LongTextField } from './LongTextField';

export function TextAnswer({ question, draft, disabled, onChange, onSaveField }: AnswerInputProps) {
  const field = {
    name: fieldName(question, 'texto'),
    value: draft.text,
    disabled,
    onChange: ({ target }: { target: { value: string } }) => onChange(question, { text: target.value }),
    onBlur: () => onSaveField(question),
  };
  return questionTypeOf(question) === 'TEXTO_LONGO' ? (
    <LongTextField {...field} rows={3} aria-labelledby={titleId(question)} />
  ) : (
    <TextField {...field} fullWidth slotProps={{ htmlInput: { 'aria-labelledby': titleId(question) } }} />
  );
}
