/** The selected day and the open groups in a phone's list of executions by day. */
import type { DayGroup, DayWindow } from '../../../../form/executionLists/dayGroups';

export type Bucket = 'Anteriores' | 'Posteriores';

export interface DayPlace {
  /** YYYY-MM-DD */
  day: string;
  /** A day without executions, chosen in the calendar. Shown instead of `day`. */
  emptyDay: string | null;
  /** Key of the open group: a day, or the executions without a date. At most one is open. */
  openGroup: string | null;
  openBuckets: Bucket[];
}

type Window = DayWindow<unknown>;

function bucketOf(window: Window, day: string): Bucket[] {
  if (window.olderAnteriorGroups.some(({ key }) => key === day)) return ['Anteriores'];
  return window.fartherPosteriorGroups.some(({ key }) => key === day) ? ['Posteriores'] : [];
}

/** Returns the previous and next day with executions. From an empty day, only the calendar leads on. */
export function neighbours(groups: DayGroup<unknown>[], { day, emptyDay }: DayPlace) {
  const days = groups.flatMap(({ dateIso }) => dateIso ?? []);
  const index = days.indexOf(emptyDay ?? day);
  return { earlier: days[index - 1], later: index < 0 ? undefined : days[index + 1] };
}

export function openDay(place: DayPlace, window: Window, day: string): DayPlace {
  const openBuckets = [...new Set([...place.openBuckets, ...bucketOf(window, day)])];
  return { day, emptyDay: null, openGroup: day, openBuckets };
}

export function goToToday(place: DayPlace, { hojeGroup: { key, items } }: Window): DayPlace {
  return { ...place, day: key, emptyDay: null, openGroup: items.length > 0 ? key : place.openGroup };
}

export function lookForDay(
  place: DayPlace,
  groups: DayGroup<unknown>[],
  window: Window,
  day: string,
): DayPlace {
  if (groups.some(({ dateIso }) => dateIso === day)) return openDay(place, window, day);
  return { ...place, emptyDay: day, openGroup: null };
}

/** Opening the executions without a date doesn't change the selected day. */
export function toggleGroup(place: DayPlace, { key, dateIso }: DayGroup<unknown>): DayPlace {
  if (place.openGroup === key) return { ...place, openGroup: null };
  return dateIso ? { ...place, day: dateIso, emptyDay: null, openGroup: key } : { ...place, openGroup: key };
}

export function toggleBucket(place: DayPlace, bucket: Bucket): DayPlace {
  const others = place.openBuckets.filter((open) => open !== bucket);
  return { ...place, openBuckets: place.openBuckets.includes(bucket) ? others : [...others, bucket] };
}

/** Selects the day of the last visit, else today. */
export function arriveAt(groups: DayGroup<unknown>[], window: Window, day: string | null): DayPlace {
  const today = goToToday({ day: '', emptyDay: null, openGroup: null, openBuckets: [] }, window);
  if (!day || day === today.day) return today;
  const place = lookForDay(today, groups, window, day);
  return place.emptyDay ? { ...place, day } : place;
}
