import { useState } from 'react';
import type { CardControl } from './CollapsibleCard';

/** Which people's work is open, and which statuses within it. A section that is closed closes what is in it. */
export function useOpenedSections() {
  const [opened, setOpened] = useState<string[]>([]);
  return (person: string, status = ''): CardControl => {
    const section = `${person}:${status}`;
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
