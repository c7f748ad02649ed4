/** Groups rows by calendar day, with names for yesterday, today and tomorrow. */
import { dayKeyOf, isIsoDate, isoDateToBr, todayInSaoPaulo } from '../../text/time/dates';

interface DayHeading {
  /** YYYY-MM-DD, or `__sem_data__` for the rows without a usable date. */
  key: string;
  label: string;
  /** Same as `key`; null for rows without a usable date. */
  dateIso: string | null;
  isDefensiveFallback: boolean;
}

export interface DayGroup<Item> extends DayHeading {
  items: Item[];
}

interface DaysAroundToday {
  yesterday: string;
  today: string;
  tomorrow: string;
}

function getYesterdayTodayTomorrow(now: Date): DaysAroundToday {
  const today = todayInSaoPaulo(now);
  const addDays = (days: number) => {
    const date = new Date(today);
    date.setUTCDate(date.getUTCDate() + days);
    return date.toISOString().slice(0, 10);
  };
  return { yesterday: addDays(-1), today, tomorrow: addDays(1) };
}

function relativeDayName(day: string, { yesterday, today, tomorrow }: DaysAroundToday): string | undefined {
  return { [yesterday]: 'Ontem', [today]: 'Hoje', [tomorrow]: 'Amanhã' }[day];
}

/** Formats a day as DD/MM/YYYY; other text is returned unchanged. */
export function formatDayKey(text: string): string {
  return isIsoDate(text) ? isoDateToBr(text) : text;
}

function createDayHeading(day: string | null, around: DaysAroundToday): DayHeading {
  if (!day) return { key: '__sem_data__', label: 'Sem data', dateIso: null, isDefensiveFallback: true };
  const label = relativeDayName(day, around) ?? formatDayKey(day);
  return { key: day, label, dateIso: day, isDefensiveFallback: false };
}

interface GroupingOptions {
  sortDirection?: 'asc' | 'desc';
  now?: Date;
}

/** Rows keep their order within a day. Those without a date come last, whatever the sort direction. */
export function groupByDay<Item>(
  items: Item[],
  dateOf: (item: Item) => string | null | undefined,
  { sortDirection = 'desc', now = new Date() }: GroupingOptions = {},
): DayGroup<Item>[] {
  const around = getYesterdayTodayTomorrow(now);
  const groups = new Map<string | null, DayGroup<Item>>();
  for (const item of items) {
    const day = dayKeyOf(dateOf(item));
    const group = groups.get(day);
    if (group) group.items.push(item);
    else groups.set(day, { ...createDayHeading(day, around), items: [item] });
  }
  const direction = sortDirection === 'asc' ? 1 : -1;
  return [...groups.values()].sort((a, b) => {
    if (a.dateIso === null || b.dateIso === null) return a.dateIso === null ? 1 : -1;
    return a.dateIso < b.dateIso ? -direction : direction;
  });
}

/** Day groups as phones show them: yesterday, today, tomorrow and the nearest other days, with the rest collapsed. */
export interface DayWindow<Item> {
  olderAnteriorGroups: DayGroup<Item>[];
  anteriorTotalCount: number;
  nearestAnteriorGroup: DayGroup<Item> | null;
  ontemGroup: DayGroup<Item>;
  hojeGroup: DayGroup<Item>;
  amanhaGroup: DayGroup<Item>;
  nearestPosteriorGroup: DayGroup<Item> | null;
  fartherPosteriorGroups: DayGroup<Item>[];
  posteriorTotalCount: number;
  defensiveFallbackGroup: DayGroup<Item> | null;
}

export function buildDayWindow<Item>(groups: DayGroup<Item>[], now = new Date()): DayWindow<Item> {
  const around = getYesterdayTodayTomorrow(now);
  const filled = groups.filter((group) => group.items.length > 0);
  const dated = filled.filter((group) => group.dateIso !== null).sort((a, b) => (a.key < b.key ? -1 : 1));
  const groupOf = (day: string) =>
    dated.find((group) => group.key === day) ?? { ...createDayHeading(day, around), items: [] };
  const earlier = dated.filter((group) => group.key < around.yesterday);
  const later = dated.filter((group) => group.key > around.tomorrow);
  const olderAnteriorGroups = earlier.slice(0, -1);
  const fartherPosteriorGroups = later.slice(1);
  return {
    olderAnteriorGroups,
    anteriorTotalCount: countItemsInGroups(olderAnteriorGroups),
    nearestAnteriorGroup: earlier.at(-1) ?? null,
    ontemGroup: groupOf(around.yesterday),
    hojeGroup: groupOf(around.today),
    amanhaGroup: groupOf(around.tomorrow),
    nearestPosteriorGroup: later[0] ?? null,
    fartherPosteriorGroups,
    posteriorTotalCount: countItemsInGroups(fartherPosteriorGroups),
    defensiveFallbackGroup: filled.find((group) => group.dateIso === null) ?? null,
  };
}

function countItemsInGroups(groups: DayGroup<unknown>[]): number {
  return groups.reduce((sum, group) => sum + group.items.length, 0);
}

/** Label of the day navigator, which shows today until the user chooses a day. */
export function dayNavigatorLabel(
  chosenDay: string | null | undefined,
  now = new Date(),
): { primaryText: string; isToday: boolean } {
  const around = getYesterdayTodayTomorrow(now);
  const day = chosenDay || around.today;
  const primaryText = [relativeDayName(day, around), formatDayKey(day)].filter(Boolean).join(' • ');
  return { primaryText, isToday: day === around.today };
}
