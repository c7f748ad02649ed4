import { useState } from 'react';

/**
 * Returns all values that `current` has had so far, such as the opened tabs. They can stay rendered, but hidden, so
 * that they keep what the user has typed.
 */
export function useOpened<Key>(present: Key): readonly Key[] {
  const [opened, setOpened] = useState([present]);
  if (opened.includes(present)) return opened;
  const all = [...opened, present];
  setOpened(all);
  return all;
}
