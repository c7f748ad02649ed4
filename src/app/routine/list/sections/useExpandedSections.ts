import { useEffect, useState } from 'react';
import type { CardControl } from './CollapsibleCard';

/** The sections that were expanded when the user left the list, to restore them on return. */
let lastExpanded: { list: string; opened: string[] } | null = null;

/** Remembers which team members and statuses are expanded. Collapsing a member also collapses their statuses. */
export function useExpandedSections(list: string) {
  const [opened, setOpened] = useState(() => (lastExpanded?.list === list ? lastExpanded.opened : []));
  useEffect(() => {
    lastExpanded = { list, opened };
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
