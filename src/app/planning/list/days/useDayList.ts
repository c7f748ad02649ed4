import { useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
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

/** Groups the executions by due date and stores the selected day. `rows` is null unless the list is shown by day. */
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

  /** Selects a day and scrolls to it, unless it has no executions. */
  function go(next: DayPlace) {
    flushSync(() => setPlace(next));
    if (!next.emptyDay) showDay(next.day);
  }

  if (!place) return null;
  const { earlier, later } = neighbours(groups, place);
  const day = place.emptyDay ?? place.day;
  if (today !== formerToday) {
    setFormerToday(today);
    // at midnight, a list that shows today moves on to the new day
    if (day === formerToday) setPlace(goToToday(place, days));
  }
  return {
    days,
    place,
    /** Id of the execution that was opened last: its card is always rendered, to scroll back to it. */
    seen: new Set(left.card ? [left.card.key] : []),
    day,
    /** The day for the page's address; null for today, which is the default. */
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

/**
 * Scrolls to a day after its cards have expanded. Before, the page may be too short to bring the day to the top, and
 * browsers cancel a smooth scroll if the page shrinks.
 */
async function showDay(day: string) {
  const folding = document
    .getAnimations()
    .filter((move) => move instanceof CSSTransition && move.transitionProperty === 'height');
  await Promise.allSettled(folding.map(({ finished }) => finished));
  document.getElementById(`group-section-${day}`)?.scrollIntoView({ behavior: 'smooth', block: 'start' });
}
