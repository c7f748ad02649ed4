import type { FormEvent } from 'react';

/** For `onSubmit`: the page stays where it is. */
export const submitting = (save: () => unknown) => (event: FormEvent<HTMLElement>) => {
  event.preventDefault();
  save();
};
