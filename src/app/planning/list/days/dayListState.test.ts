/*
 * Tests the state changes of the day list as plain functions, without rendering. Most cases start
 * from one March list seen on the 15th, a day without executions, and feed the state from one
 * function into the next.
 */
import { describe, expect, it } from 'vitest';
import { buildDayWindow, groupByDay } from '../../../../form/executionLists/dayGroups';
import {
  createDayListState,
  findAdjacentDays,
  goToToday,
  openDayGroup,
  selectDay,
  toggleDayGroup,
  toggleDistantDays,
} from './dayListState';

const now = new Date('2026-03-15T12:00:00Z');
/**
 * Takes days of March 2026 as two digits; null stands for an execution without a date.
 */
const listOf = (...days: (string | null)[]) => {
  const groups = groupByDay(days, (day) => day && `2026-03-${day}`, { sortDirection: 'asc', now });
  return { groups, window: buildDayWindow(groups, now) };
};
/**
 * Seen from the 15th, the 10th and 20th are the nearest days, while the 3rd and 25th fall into the
 * collapsible groups.
 */
const { groups, window } = listOf('03', '10', '20', '25', null);
const today = createDayListState(groups, window, null);

describe('opening the list', () => {
  it('selects today when the list of days opens, and expands that day only if it has executions', () => {
    expect(today).toMatchObject({ day: '2026-03-15', openGroup: null });
    const busy = listOf('15');
    expect(createDayListState(busy.groups, busy.window, null).openGroup).toBe('2026-03-15');
  });

  it('reopens the day that was open at the last visit, or says that it has no executions now', () => {
    // The 3rd is inside 'Anteriores', so that bucket has to open along with the day.
    expect(createDayListState(groups, window, '2026-03-03')).toEqual({
      day: '2026-03-03',
      emptyDay: null,
      openGroup: '2026-03-03',
      openBuckets: ['Anteriores'],
    });
    expect(createDayListState(groups, window, '2026-03-04')).toMatchObject({
      emptyDay: '2026-03-04',
      openGroup: null,
    });
  });
});

it('finds the previous and next day with executions, but not if the selected day has none', () => {
  // The 15th is not among the groups, so its index is -1. Without the guard in findAdjacentDays,
  // index + 1 would be 0 and the 3rd would wrongly be the next day.
  expect(findAdjacentDays(groups, today)).toEqual({ earlier: undefined, later: undefined });
  const tenth = openDayGroup(today, window, '2026-03-10');
  expect(findAdjacentDays(groups, tenth)).toEqual({ earlier: '2026-03-03', later: '2026-03-20' });
  // The group without a date follows the 25th but is not a day to step to.
  expect(findAdjacentDays(groups, openDayGroup(today, window, '2026-03-25')).later).toBeUndefined();
  // The 10th stays in `day`, yet the empty 11th decides, so there are no neighbours.
  const lost = selectDay(tenth, groups, window, '2026-03-11');
  expect(findAdjacentDays(groups, lost)).toEqual({ earlier: undefined, later: undefined });
  expect(goToToday(lost, window)).toMatchObject({ day: '2026-03-15', emptyDay: null });
});

it('expanding the executions without a date keeps the selected day', () => {
  // The undated group comes last in the ascending list.
  const undated = groups.at(-1);
  if (!undated) throw new Error('There is no group without a date.');
  const opened = toggleDayGroup(today, undated);
  expect(opened).toMatchObject({ day: '2026-03-15', openGroup: undated.key });
  expect(toggleDayGroup(opened, undated).openGroup).toBeNull();
  // Toggling a bucket twice closes it again.
  expect(toggleDistantDays(toggleDistantDays(today, 'Posteriores'), 'Posteriores').openBuckets).toEqual([]);
});
