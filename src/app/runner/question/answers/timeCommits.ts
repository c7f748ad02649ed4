import { isValidHourMinute } from '../../../../text/time/dates';

type TimeField = Pick<
  HTMLInputElement,
  'value' | 'disabled' | 'validity' | 'addEventListener' | 'removeEventListener'
>;

/**
 * Tells when a time has been entered, which isn't whenever the field changes: while somebody types, it holds half a
 * time, or none. Returns how to stop listening.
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
