import type { FormEvent } from 'react';

/** Creates an `onSubmit` handler that saves without reloading the page. */
export const createSubmitHandler = (save: () => unknown) => (event: FormEvent<HTMLElement>) => {
  event.preventDefault();
  save();
};
