import type { ComponentProps } from 'react';

interface FileChooserProps extends Omit<ComponentProps<'input'>, 'type' | 'onChange'> {
  onPick: (files: File[]) => void;
}

/** An invisible file input: a visible button clicks it. */
export function FileChooser({ onPick, ...input }: FileChooserProps) {
  return (
    <input
      {...input}
      type="file"
      hidden
      onChange={({ target }) => {
        const files = [...(target.files ?? [])];
        // otherwise choosing the same file again would fire no event
        target.value = '';
        if (files.length > 0) onPick(files);
      }}
    />
  );
}
