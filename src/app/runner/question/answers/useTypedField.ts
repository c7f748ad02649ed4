import { useRef } from 'react';
import type { AnswerInputProps } from '../cardProps';

/**
 * A field that is saved when somebody has written in it and leaves it. To touch one by mistake must save nothing: the
 * first answer starts the execution.
 */
export function useTypedField(
  { question, draft, disabled, onChange, onSaveField }: AnswerInputProps,
  field: 'text' | 'number' | 'observation',
) {
  const isTyped = useRef(false);
  return {
    value: draft[field],
    disabled,
    onChange({ target }: { target: { value: string } }) {
      isTyped.current = true;
      onChange(question, { [field]: target.value });
    },
    onBlur() {
      if (isTyped.current) onSaveField(question);
      isTyped.current = false;
    },
  };
}
