import { isValidHourMinute } from '../../../../text/time/dates';

type TimeField = Pick<
  HTMLInputElement,
  'value' | 'disabled' | 'validity' | 'addEventListener' | 'removeEventListener'
>;

/**
 * Calls `onCommit` when a new time is complete: during typing, the field is empty or holds half a time. Returns the
 * function that stops listening.
 */
export function attachTimeCommitListener(field: TimeField, onCommit: (time: string) => void): () => void {
  let committed = field.value;
  let isTyped = false;

  function commit() {
    const { value, disabled, validity } = field;
    if (disabled || !validity.valid || !isValidHourMinute(value) || value === committed) return;
    committed = value;
    onCommit(value);
  }

  const listeners = {
    focus() {
      committed = field.value;
      isTyped = false;
    },
    input() {
      isTyped = true;
    },
    change: commit,
    blur() {
      if (isTyped) commit();
      isTyped = false;
    },
  };
  for (const [event, listener] of Object.entries(listeners)) field.addEventListener(event, listener);
  return () => {
    for (const [event, listener] of Object.entries(listeners)) field.removeEventListener(event, listener);
  };
}
