import type { FormEvent } from 'react';

/** For `onSubmit`. What a field can't take, such as a text in place of a number, is corrected before anything is saved. */
export const submitting = (save: () => unknown) => (event: FormEvent<HTMLElement>) => {
  event.preventDefault();
  const wrong = event.currentTarget.querySelector<HTMLElement>('[aria-invalid="true"]');
  if (wrong) wrong.focus();
  else save();
};
