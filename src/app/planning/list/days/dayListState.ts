/** The selected day and the open groups in a phone's list of executions by day. */
import type { DayGroup, DayWindow } from '../../../../form/executionLists/dayGroups';

export type Bucket = 'Anteriores' | 'Posteriores';

export interface DayListState {
  /** YYYY-MM-DD */
  day: string;
  /** A day without executions, chosen in the calendar. Shown instead of `day`. */
  emptyDay: string | null;
  /** Key of the open group: a day, or the executions without a date. At most one is open. */
  openGroup: string | null;
  openBuckets: Bucket[];
}

type Window = DayWindow<unknown>;

function findDistantDaysGroup(window: Window, day: string): Bucket[] {
  if (window.olderAnteriorGroups.some(({ key }) => key === day)) return ['Anteriores'];
  return window.fartherPosteriorGroups.some(({ key }) => key === day) ? ['Posteriores'] : [];
}

/** Returns the previous and next day with executions; none if the selected day has no executions. */
export function findAdjacentDays(groups: DayGroup<unknown>[], { day, emptyDay }: DayListState) {
  const days = groups.flatMap(({ dateIso }) => dateIso ?? []);
  const index = days.indexOf(emptyDay ?? day);
  return { earlier: days[index - 1], later: index < 0 ? undefined : days[index + 1] };
}

export function openDayGroup(state: DayListState, window: Window, day: string): DayListState {
  const openBuckets = [...new Set([...state.openBuckets, ...findDistantDaysGroup(window, day)])];
  return { day, emptyDay: null, openGroup: day, openBuckets };
}

export function goToToday(state: DayListState, { hojeGroup: { key, items } }: Window): DayListState {
  return { ...state, day: key, emptyDay: null, openGroup: items.length > 0 ? key : state.openGroup };
}

export function selectDay(
  state: DayListState,
  groups: DayGroup<unknown>[],
  window: Window,
  day: string,
): DayListState {
  if (groups.some(({ dateIso }) => dateIso === day)) return openDayGroup(state, window, day);
  return { ...state, emptyDay: day, openGroup: null };
}

/** Opening the executions without a date doesn't change the selected day. */
export function toggleDayGroup(state: DayListState, { key, dateIso }: DayGroup<unknown>): DayListState {
  if (state.openGroup === key) return { ...state, openGroup: null };
  return dateIso ? { ...state, day: dateIso, emptyDay: null, openGroup: key } : { ...state, openGroup: key };
}

export function toggleDistantDays(state: DayListState, bucket: Bucket): DayListState {
  const others = state.openBuckets.filter((open) => open !== bucket);
  return { ...state, openBuckets: state.openBuckets.includes(bucket) ? others : [...others, bucket] };
}

/** Selects the day of the last visit, else today. */
export function createDayListState(
  groups: DayGroup<unknown>[],
  window: Window,
  day: string | null,
): DayListState {
  const today = goToToday({ day: '', emptyDay: null, openGroup: null, openBuckets: [] }, window);
  if (!day || day === today.day) return today;
  const state = selectDay(today, groups, window, day);
  return state.emptyDay ? { ...state, day } : state;
}
