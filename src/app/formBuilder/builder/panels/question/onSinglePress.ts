import type { MouseEvent } from 'react';

/** What is deleted leaves its place to the next one, which the second click of a double click must not take as well. */
export const onSinglePress = (act: () => unknown) => (press: MouseEvent) => {
  if (press.detail < 2) act();
};
