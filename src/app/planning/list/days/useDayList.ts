import { useMemo, useState } from 'react';
import { buildDayWindow, type DayGroup, groupByDay } from '../../../../form/executionLists/dayGroups';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { useToday } from '../../../core/useToday';
import type { LeftPosition } from '../filters/listAddress';
import {
  arriveAt,
  type Bucket,
  type DayPlace,
  goToToday,
  lookForDay,
  neighbours,
  openDay,
  toggleBucket,
  toggleGroup,
} from './dayPlace';
import { useReturnPosition } from './useReturnPosition';

type ExecutionDay = DayGroup<ExecutionSummary>;

/** The rows by the day they are due, and the day on which somebody stands. `rows` is null until there is a list of days. */
export function useDayList(rows: ExecutionSummary[] | null, left: LeftPosition) {
  const today = useToday();
  const noon = useMemo(() => new Date(`${today}T12:00Z`), [today]);
  const groups = useMemo(
    () =>
      groupByDay(rows ?? [], (row) => row.data_programada_data || row.data_programada, {
        sortDirection: 'asc',
        now: noon,
      }),
    [rows, noon],
  );
  const days = useMemo(() => buildDayWindow(groups, noon), [groups, noon]);
  const [place, setPlace] = useState<DayPlace | null>(null);
  const [formerToday, setFormerToday] = useState(today);
  if (rows && !place) setPlace(arriveAt(groups, days, left.day));
  useReturnPosition(place, left);

  /** Leads to a day and shows it; where there is none, the list stays. */
  function go(next: DayPlace) {
    setPlace(next);
    if (!next.emptyDay) setTimeout(() => showDay(next.day), UNFOLDING);
  }

  if (!place) return null;
  const { earlier, later } = neighbours(groups, place);
  const day = place.emptyDay ?? place.day;
  if (today !== formerToday) {
    setFormerToday(today);
    // whoever stood on today goes along with it
    if (day === formerToday) setPlace(goToToday(place, days));
  }
  return {
    days,
    place,
    /** The card that was opened last, which is there from the start. */
    seen: new Set(left.card ? [left.card.key] : []),
    day,
    /** For the address: today goes without saying. */
    otherDay: day === today ? null : day,
    stepBack: earlier ? () => go(openDay(place, days, earlier)) : undefined,
    stepOn: later ? () => go(openDay(place, days, later)) : undefined,
    goToToday: () => go(goToToday(place, days)),
    lookFor: (wanted: string) => go(lookForDay(place, groups, days, wanted)),
    toggleGroup: (group: ExecutionDay) => setPlace(toggleGroup(place, group)),
    toggleBucket: (bucket: Bucket) => setPlace(toggleBucket(place, bucket)),
  };
}

export type DayList = NonNullable<ReturnType<typeof useDayList>>;

/** By then the day before has folded up: browsers give up a smooth scroll when the page shrinks under it. */
const UNFOLDING = 350;

function showDay(day: string) {
  document.getElementById(`group-section-${day}`)?.scrollIntoView({ behavior: 'smooth', block: 'start' });
}
