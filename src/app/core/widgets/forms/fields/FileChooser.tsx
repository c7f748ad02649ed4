import type { ComponentProps, MouseEvent } from 'react';

interface FileChooserProps extends Omit<ComponentProps<'input'>, 'type' | 'onChange' | 'onClick'> {
  onPick: (files: File[]) => void;
}

/** Longest time in milliseconds until the camera or file picker covers the page. */
const OPENING_TIME = 5000;

/** When a camera or file picker was opened that has returned neither a file nor a cancellation yet. */
let openedAt = Number.NEGATIVE_INFINITY;

function markAnswered() {
  openedAt = Number.NEGATIVE_INFINITY;
}

/** If a second camera or file picker opened, the browser would drop the photo or file of the first one. */
function openOnlyOne(event: MouseEvent<HTMLInputElement>) {
  const now = performance.now();
  if (now - openedAt < OPENING_TIME) event.preventDefault();
  else openedAt = now;
  // React has no `onCancel` for inputs
  event.currentTarget.oncancel = markAnswered;
}

/** An invisible file input: a visible button clicks it. */
export function FileChooser({ onPick, ...input }: FileChooserProps) {
  return (
    <input
      {...input}
      type="file"
      hidden
      onClick={openOnlyOne}
      onChange={({ target }) => {
        markAnswered();
        const files = [...(target.files ?? [])];
        // otherwise choosing the same file again would fire no event
        target.value = '';
        if (files.length > 0) onPick(files);
      }}
    />
  );
}
