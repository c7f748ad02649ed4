import { useLayoutEffect, useRef } from 'react';
import type { AnswerInputProps } from '../cardProps';

/**
 * Props for a field that is saved on blur, but only after typing: saving a field that was touched by mistake would
 * start the execution.
 */
export function useSaveOnBlurProps(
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

/**
 * Makes a text field uncontrolled, so that letters appear without waiting for React. Other changes of the draft are
 * still written into the field.
 */
export function useUncontrolledTextProps(text: string) {
  const input = useRef<HTMLInputElement | HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    if (input.current && input.current.value !== text) input.current.value = text;
  }, [text]);
  return { defaultValue: text, inputRef: input };
}
