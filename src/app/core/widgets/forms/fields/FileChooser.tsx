import type { ComponentProps } from 'react';

interface FileChooserProps extends Omit<ComponentProps<'input'>, 'type' | 'onChange'> {
  onPick: (files: File[]) => void;
}

/** Out of sight: a button clicks it. */
export function FileChooser({ onPick, ...input }: FileChooserProps) {
  return (
    <input
      {...input}
      type="file"
      hidden
      onChange={({ target }) => {
        const files = [...(target.files ?? [])];
        // or the same file could not be picked again
        target.value = '';
        if (files.length > 0) onPick(files);
      }}
    />
  );
}
