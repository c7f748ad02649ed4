import { Stack } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { useLocation } from 'react-router';
import { groupByDay } from '../../../../form/executionLists/dayGroups';
import { useAuth } from '../../session/authContext';
import { type CountedNoun, DayGroupSection } from '../../widgets/lists/DayGroupSection';
import { useScrollRestoration } from '../../widgets/lists/useScrollRestoration';
import type { TableRows } from '../lists/gridList';
import { toggleSelectedIds } from '../table/useRowSelection';

export interface DayGrouping<Row> {
  dateOf: (row: Row) => string | null | undefined;
  noun: CountedNoun;
}

interface DayGroupedCardsProps<Row> extends DayGrouping<Row> {
  list: TableRows<Row>;
  rowKey: (row: Row) => string;
  children: (row: Row) => ReactNode;
}

/** Kept outside the component, so that the same days are open when the user returns to the list. */
let lastOpenedDays = { name: '', days: [] as string[] };

/** Cards grouped by day, newest first. On another page of the list, all days are closed. */
export function DayGroupedCards<Row>(props: DayGroupedCardsProps<Row>) {
  const { list, rowKey, dateOf, noun, children } = props;
  // includes the session, so that all days are closed for another user or Portal
  const name = `${useAuth().session?.session_id} ${useLocation().pathname} ${list.view}`;
  const [opened, setOpened] = useState(lastOpenedDays);
  const days = opened.name === name ? opened.days : [];
  useScrollRestoration(name);

  function toggle(day: string) {
    lastOpenedDays = { name, days: toggleSelectedIds(days, [day]) };
    setOpened(lastOpenedDays);
  }

  return (
    <Stack spacing={1}>
      {groupByDay(list.rows, dateOf).map((group) => (
        <DayGroupSection
          key={group.key}
          group={group}
          noun={noun}
          isExpanded={days.includes(group.key)}
          onToggle={() => toggle(group.key)}
        >
          <Stack spacing={1.5}>
            {group.items.map((row) => (
              <div key={rowKey(row)} data-row={rowKey(row)}>
                {children(row)}
              </div>
            ))}
          </Stack>
        </DayGroupSection>
      ))}
    </Stack>
  );
}
