import { useState } from 'react';

/**
 * Returns all values that `current` has had so far, such as the opened tabs. They can stay rendered, but hidden, so
 * that they keep what the user has typed.
 */
export function useValuesSoFar<Key>(current: Key): readonly Key[] {
  const [opened, setOpened] = useState([current]);
  if (opened.includes(current)) return opened;
  const all = [...opened, current];
  setOpened(all);
  return all;
}
