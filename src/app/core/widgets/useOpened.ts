import { useState } from 'react';

/**
 * All that has been open so far, the present included. What was opened once stays drawn out of sight, and keeps what
 * somebody has typed in it.
 */
export function useOpened<Key>(present: Key): readonly Key[] {
  const [opened, setOpened] = useState([present]);
  if (opened.includes(present)) return opened;
  const all = [...opened, present];
  setOpened(all);
  return all;
}
