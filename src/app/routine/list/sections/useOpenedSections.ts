import { useEffect, useState } from 'react';
import type { CardControl } from './CollapsibleCard';

/** Whoever comes back from an execution finds open what they had opened. */
let left: { list: string; opened: string[] } | null = null;

/** Which people's work is open, and which statuses within it. A section that is closed closes what is in it. */
export function useOpenedSections(list: string) {
  const [opened, setOpened] = useState(() => (left?.list === list ? left.opened : []));
  useEffect(() => {
    left = { list, opened };
  }, [list, opened]);
  return (group: string, status = ''): CardControl => {
    const section = `${group}:${status}`;
    const isExpanded = opened.includes(section);
    return {
      isExpanded,
      toggle: () =>
        setOpened(
          isExpanded
            ? opened.filter((other) => (status ? other !== section : !other.startsWith(section)))
            : [...opened, section],
        ),
    };
  };
}
