/*
 * Checks the errors for a planned date and time against a fixed moment, and the two ways of
 * showing them, which differ in their separators but share the dash for nothing to show.
 */
import { expect, test } from 'vitest';
import {
  formatScheduledDateTime,
  scheduledDateTimeText,
  validateScheduledDateTime,
} from './scheduledDateTime';

const PAST_DATE = 'A Data programada não pode ser anterior a hoje.';
const PAST_TIME = 'A Hora programada não pode ser anterior ao horário atual.';

// The order of the checks shows in these rows: an error preset by the screen wins, an empty date
// ends the check before 25:00 is looked at, and 24:00 on a past day is reported as invalid rather
// than past.
test.each([
  { date: '2024-05-03', time: '14:30' },
  { date: '2024-05-03', time: '' },
  { date: '2024-05-04', time: '00:00' },
  { date: '', time: '25:00' },
  { date: '2024-05-03', time: '14:29', timeError: PAST_TIME },
  { date: '2024-05-02', time: '23:59', dateError: PAST_DATE },
  { date: '2023-02-29', time: '', dateError: 'Informe uma Data programada válida.' },
  { date: '2024-05-02', time: '24:00', timeError: 'Informe uma Hora válida.' },
  { date: '2024-05-02', time: '', preset: { timeError: 'Hora ilegível' }, timeError: 'Hora ilegível' },
  {
    date: '2024-05-02',
    time: '',
    preset: { dateError: 'Data ilegível', timeError: 'Hora ilegível' },
    dateError: 'Data ilegível',
  },
])('planned $date $time: errors $dateError, $timeError', ({ date, time, preset, dateError, timeError }) => {
  // This is 14:30:45 in São Paulo; as only HH:MM is compared, 14:30 is still accepted and 14:29
  // isn't.
  const now = new Date('2024-05-03T17:30:45Z');
  expect(validateScheduledDateTime(date, time, now, preset)).toEqual({
    dateError: dateError ?? '',
    timeError: timeError ?? '',
  });
});

test.each([
  ['2024-05-03', '07:30:00', null, '03/05/2024 - 07:30', '03/05/2024 07:30'],
  ['2024-05-03', '25:00', null, '03/05/2024', '03/05/2024'],
  ['2024-05-03', '7:30', null, '03/05/2024', '03/05/2024'],
  [null, null, '2024-05-03T02:15:00Z', '02/05/2024, 23:15', '02/05/2024 23:15'],
  [null, '07:30', 'x', '—', '—'],
])('shows the planned date %j, time %j or instant %j as %j', (date, time, instant, inLists, onCards) => {
  expect(formatScheduledDateTime(date, time, instant)).toBe(inLists);
  expect(scheduledDateTimeText(date, time, instant)).toBe(onCards);
});
