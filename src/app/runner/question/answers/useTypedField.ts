import { useLayoutEffect, useRef } from 'react';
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

/**
 * For a field whose letters the browser draws alone, so that none of them waits for the program. What the draft gets
 * from elsewhere is put into it.
 */
export function useFreeText(text: string) {
  const input = useRef<HTMLInputElement | HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    if (input.current && input.current.value !== text) input.current.value = text;
  }, [text]);
  return { defaultValue: text, inputRef: input };
}
