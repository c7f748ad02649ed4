/*
 * Checks the conversion of instants, stored texts and typed texts to days and times in São Paulo,
 * on a device set to another zone.
 */
import { expect, test, vi } from 'vitest';

// a worker's phone may be in any time zone: in Tokyo, São Paulo's evening is already the next morning
vi.hoisted(() => {
  // Hoisted above the imports, so the zone is set before an imported module can create a date or a
  // format.
  process.env.TZ = 'Asia/Tokyo';
});

import {
  currentSaoPauloTime,
  dateOnlyKey,
  dayKeyOf,
  formatSaoPauloDateTime,
  isIsoDate,
  isValidHourMinute,
  isValidIsoDate,
  parseTypedDate,
  todayInSaoPaulo,
} from './dates';

test('returns the current date and time in São Paulo if the device’s time zone is Tokyo', () => {
  // Proves that the zone set above took effect: 02:30 UTC is 11:30 in Tokyo.
  expect(new Date('2024-05-01T02:30:00Z').getHours()).toBe(11);
  expect(todayInSaoPaulo(new Date('2024-05-01T02:30:00Z'))).toBe('2024-04-30');
  expect(currentSaoPauloTime(new Date('2024-05-01T02:30:00Z'))).toBe('23:30');
  expect(todayInSaoPaulo(new Date('2024-05-01T03:00:00Z'))).toBe('2024-05-01');
  expect(currentSaoPauloTime(new Date('2024-05-01T03:00:00Z'))).toBe('00:00');
});

// A date without a time must not pass through an instant: midnight UTC is 21:00 of the day before
// in São Paulo, which would turn 03/05 into 02/05.
test.each([
  ['2024-05-03', '2024-05-03', '03/05/2024'],
  ['2024-05-03T02:15:00Z', '2024-05-02', '02/05/2024, 23:15'],
  ['2024-05-02T23:15:00-03:00', '2024-05-02', '02/05/2024, 23:15'],
  ['2024-02-30', null, ''],
  ['amanhã', null, ''],
  [' ', null, ''],
  [null, null, ''],
])('the time %j belongs to the day %j in São Paulo', (value, day, text) => {
  expect(dayKeyOf(value)).toBe(day);
  expect(formatSaoPauloDateTime(value)).toBe(text);
});

test.each([
  { text: '2024-02-29', exact: true, typed: true },
  { text: '2023-02-29', exact: false, typed: false },
  { text: '2024-13-01', exact: false, typed: false },
  { text: '2024-2-9', exact: false, typed: false },
  { text: ' 2024-02-29 ', exact: false, typed: true },
  { text: '0277-02-28', exact: true, typed: false },
])('accepts the stored date $text: $exact, and the typed one: $typed', ({ text, exact, typed }) => {
  expect(isIsoDate(text)).toBe(exact);
  expect(isValidIsoDate(text)).toBe(typed);
});

// Without separators six or eight digits are needed, so 2012 and 5127 are refused; with them the
// year may be missing, and 2026 is filled in. Two-digit years split at 70: 05 becomes 2005, 70
// becomes 1970.
test.each([
  ['5/1/2027', '2027-01-05'],
  ['31.12.26', '2026-12-31'],
  ['1,2,2027', '2027-02-01'],
  ['010105', '2005-01-01'],
  ['12012027', '2027-01-12'],
  ['7-9-70', '1970-09-07'],
  ['2/3', '2026-03-02'],
  ['12/10/', '2026-10-12'],
  [' 2027-01-05 ', '2027-01-05'],
  ['5', null],
  ['2012', null],
  ['29/2/2027', null],
  ['5127', null],
  ['5/1/027', null],
  ['5/12027', null],
  ['5/1/2027 08:30', null],
])('reads %j, typed over a date in 2026, as the date %j', (typed, date) => {
  expect(parseTypedDate(typed, '2026')).toBe(date);
});

// In "2024-02-291" the whole run of digits and hyphens is taken, not its first ten characters, so
// it is no valid day.
test('returns the date at the start of a stored text, or nothing if there is no such day', () => {
  const stored = [
    '2024-02-29T10:00:00Z',
    ' 2024-02-29 10:00',
    '2025-02-29',
    '29/02/2024',
    '2024-02-291',
    null,
  ];
  expect(stored.map(dateOnlyKey)).toEqual(['2024-02-29', '2024-02-29', '', '', '', '']);
});

test('accepts a time only as HH:MM or empty', () => {
  const texts = ['', '00:00', '23:59', '24:00', '7:30', '07:60', '07:30:00', ' 07:30'];
  expect(texts.filter(isValidHourMinute)).toEqual(['', '00:00', '23:59']);
});
