import { useState } from 'react';

/**
 * Returns all values that `current` has had so far, such as the tabs that were opened. Their content can stay rendered,
 * but hidden, to keep what the user has typed.
 */
export function useValueHistory<Key>(current: Key): readonly Key[] {
  const [opened, setOpened] = useState([current]);
  if (opened.includes(current)) return opened;
  const all = [...opened, current];
  setOpened(all);
  return all;
}
