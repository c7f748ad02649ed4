import type { SyntheticEvent } from 'react';
import { INCOMPLETE } from '../../../../form/filling/answerDraft';
import { isIsoDate } from '../../../../text/time/dates';
import type { AnswerInputProps } from '../cardProps';

/** Returns the props for a date or time field. Saves complete dates; for times, see `attachTimeCommitListener`. */
export function dateOrTimeProps(
  { question, draft, disabled, onChange, onSaveField }: AnswerInputProps,
  field: 'date' | 'time',
) {
  const read = ({ target }: SyntheticEvent) => {
    const { value, validity } = target as HTMLInputElement;
    const entered = validity.badInput ? INCOMPLETE : value;
    if (entered === draft[field]) return;
    onChange(question, { [field]: entered });
    // while a year is typed, the field holds one like 0002
    if (entered === '' || (isIsoDate(entered) && entered >= '1000')) onSaveField(question);
  };
  return {
    // for an empty text, React leaves half a date or time in the field
    value: draft[field] === INCOMPLETE ? '' : draft[field],
    disabled,
    onChange: read,
    // browsers fire no change event for half a date or time in an empty field
    onBlur: read,
  };
}
