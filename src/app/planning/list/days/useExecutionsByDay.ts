import { useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { buildDayWindow, type DayGroup, groupByDay } from '../../../../form/executionLists/dayGroups';
import { scheduledDay } from '../../../../form/executionLists/schedule';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { useToday } from '../../../core/useToday';
import type { SavedPosition } from '../filters/listAddress';
import {
  type Bucket,
  createDayListState,
  type DayListState,
  findAdjacentDays,
  goToToday,
  openDayGroup,
  selectDay,
  toggleDayGroup,
  toggleDistantDays,
} from './dayListState';
import { useRestoreListPosition } from './useRestoreListPosition';

type ExecutionDay = DayGroup<ExecutionSummary>;

/** Groups the executions by due date and stores the selected day. `rows` is null unless the list is shown by day. */
export function useExecutionsByDay(rows: ExecutionSummary[] | null, savedPosition: SavedPosition) {
  const today = useToday();
  const noon = useMemo(() => new Date(`${today}T12:00Z`), [today]);
  const groups = useMemo(
    () => groupByDay(rows ?? [], scheduledDay, { sortDirection: 'asc', now: noon }),
    [rows, noon],
  );
  const days = useMemo(() => buildDayWindow(groups, noon), [groups, noon]);
  const [state, setState] = useState<DayListState | null>(null);
  const [formerToday, setFormerToday] = useState(today);
  if (rows && !state) setState(createDayListState(groups, days, savedPosition.day));
  useRestoreListPosition(state, savedPosition);

  /** Selects a day and scrolls to it, unless it has no executions. */
  function selectAndScroll(next: DayListState) {
    flushSync(() => setState(next));
    if (!next.emptyDay) scrollToDay(next.day);
  }

  if (!state) return null;
  const { earlier, later } = findAdjacentDays(groups, state);
  const day = state.emptyDay ?? state.day;
  if (today !== formerToday) {
    setFormerToday(today);
    // at midnight, a list that shows today switches to the new day
    if (day === formerToday) setState(goToToday(state, days));
  }
  return {
    days,
    state,
    /** Id of the execution that was opened last: its card is always rendered, to scroll back to it. */
    seen: new Set(savedPosition.card ? [savedPosition.card.key] : []),
    day,
    /** The day for the page's address; null for today, which is the default. */
    dayForAddress: day === today ? null : day,
    goToPreviousDay: earlier ? () => selectAndScroll(openDayGroup(state, days, earlier)) : undefined,
    goToNextDay: later ? () => selectAndScroll(openDayGroup(state, days, later)) : undefined,
    goToToday: () => selectAndScroll(goToToday(state, days)),
    goToDay: (wanted: string) => selectAndScroll(selectDay(state, groups, days, wanted)),
    toggleGroup: (group: ExecutionDay) => setState(toggleDayGroup(state, group)),
    toggleBucket: (bucket: Bucket) => setState(toggleDistantDays(state, bucket)),
  };
}

export type DayList = NonNullable<ReturnType<typeof useExecutionsByDay>>;

/**
 * Scrolls to a day after its cards have expanded. Before, the page may be too short to bring the day to the top, and
 * browsers cancel a smooth scroll if the page shrinks.
 */
async function scrollToDay(day: string) {
  const folding = document
    .getAnimations()
    .filter((move) => move instanceof CSSTransition && move.transitionProperty === 'height');
  await Promise.allSettled(folding.map(({ finished }) => finished));
  document.getElementById(`group-section-${day}`)?.scrollIntoView({ behavior: 'smooth', block: 'start' });
}
