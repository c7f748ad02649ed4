/*
 * Checks that rows land in the right São Paulo day, that day groups are split correctly around
 * today for phones, and that the day navigator names days to match. Each call gets a fixed time,
 * so results don't depend on when or where the tests run. The phone test passes the output of the
 * grouping on to the window, so it fails if either step changes.
 */
import { expect, test } from 'vitest';
import { buildDayWindow, dayNavigatorLabel, groupByDay } from './dayGroups';

/** 22:30 of 30 April in São Paulo. */
const NOW = new Date('2024-05-01T01:30:00Z');

/**
 * Each date is both the row and its own date, so the expected items show directly where each input
 * went.
 */
const group = (dates: (string | null)[], now = NOW) =>
  groupByDay(dates, (date) => date, { sortDirection: 'asc', now });

test('groups list rows by their day in São Paulo, and always places rows without a date last', () => {
  // 02:00 UTC on 1 May is still 23:00 on 30 April in São Paulo, so that row belongs to today,
  // while the plain date 2024-05-01 is tomorrow. 30 February doesn't exist and counts as no date,
  // like the empty text.
  const dates = [
    '2024-02-30',
    '2024-05-01',
    '2024-05-01T02:00:00Z',
    '',
    '2024-04-30',
    '2024-04-29',
    '2024-03-08',
  ];
  expect(group(dates).map(({ label, items }) => [label, items])).toEqual([
    ['08/03/2024', ['2024-03-08']],
    ['Ontem', ['2024-04-29']],
    ['Hoje', ['2024-05-01T02:00:00Z', '2024-04-30']],
    ['Amanhã', ['2024-05-01']],
    ['Sem data', ['2024-02-30', '']],
  ]);
  // Without a sort direction the newest day comes first, but the undated group stays last.
  const newestFirst = groupByDay(dates, (date) => date, { now: NOW });
  expect(newestFirst.map(({ label }) => label)).toEqual([
    'Amanhã',
    'Hoje',
    'Ontem',
    '08/03/2024',
    'Sem data',
  ]);
});

// Covers the turn of the year, and the end of February with and without a leap day.
test.each([
  ['2025-01-01T12:00:00Z', '31/12/2024', '02/01/2025'],
  ['2024-02-28T12:00:00Z', '27/02/2024', '29/02/2024'],
  ['2023-02-28T12:00:00Z', '27/02/2023', '01/03/2023'],
])('when it is %s, the list shows %s as yesterday and %s as tomorrow', (now, yesterday, tomorrow) => {
  // Even an empty list has groups for yesterday and tomorrow, whose keys the navigator can name.
  const { ontemGroup, amanhaGroup } = buildDayWindow([], new Date(now));
  const names = [ontemGroup, amanhaGroup].map(({ key }) => dayNavigatorLabel(key, new Date(now)).primaryText);
  expect(names).toEqual([`Ontem • ${yesterday}`, `Amanhã • ${tomorrow}`]);
});

test('on phones, the list shows the days around today, and collapses all earlier and later ones', () => {
  const days = [
    '2024-04-05',
    null,
    '2024-04-01',
    '2024-04-03',
    '2024-04-01',
    '2024-05-02',
    '2024-05-01',
    '2024-06-01',
  ];
  const window = buildDayWindow(group(days), NOW);
  // Today's group stays whole to show the empty group that is made for a day without rows. The
  // totals count rows of collapsed groups only: two on 1 April and one on 3 April make 3, without
  // the nearest day, 5 April.
  expect({
    ...window,
    olderAnteriorGroups: window.olderAnteriorGroups.map(({ key }) => key),
    nearestAnteriorGroup: window.nearestAnteriorGroup?.key,
    ontemGroup: window.ontemGroup.items,
    amanhaGroup: window.amanhaGroup.items,
    nearestPosteriorGroup: window.nearestPosteriorGroup?.key,
    fartherPosteriorGroups: window.fartherPosteriorGroups.map(({ key }) => key),
    defensiveFallbackGroup: window.defensiveFallbackGroup?.items,
  }).toEqual({
    olderAnteriorGroups: ['2024-04-01', '2024-04-03'],
    anteriorTotalCount: 3,
    nearestAnteriorGroup: '2024-04-05',
    ontemGroup: [],
    hojeGroup: {
      key: '2024-04-30',
      label: 'Hoje',
      dateIso: '2024-04-30',
      isDefensiveFallback: false,
      items: [],
    },
    amanhaGroup: ['2024-05-01'],
    nearestPosteriorGroup: '2024-05-02',
    fartherPosteriorGroups: ['2024-06-01'],
    posteriorTotalCount: 1,
    defensiveFallbackGroup: [null],
  });
  expect(buildDayWindow([], NOW)).toMatchObject({ nearestAnteriorGroup: null, posteriorTotalCount: 0 });
});

// No chosen day means today. A day that isn't next to today has no name, so its label is the date
// without a bullet.
test.each([
  [null, 'Hoje • 30/04/2024', true],
  ['2024-04-30', 'Hoje • 30/04/2024', true],
  ['2024-05-09', '09/05/2024', false],
])('the day navigator shows the day %j as “%s”', (day, primaryText, isToday) => {
  expect(dayNavigatorLabel(day, NOW)).toEqual({ primaryText, isToday });
});
