/*
 * Checks that a passed time is excused only while date and time equal those of the last request.
 */
import { expect, it } from 'vitest';
import { joinDateAndTime, type Schedule, validateSchedule } from './schedule';

it('accepts a past time for a new execution only to repeat a request that got no response', () => {
  const schedule: Schedule = { scheduledDate: '2030-01-15', scheduledTime: '08:30' };
  const sent = { ...schedule, sentMoment: joinDateAndTime(schedule) };
  const later = new Date('2030-01-15T08:31:00-03:00');
  const passed = 'A Hora programada não pode ser anterior ao horário atual.';
  expect(validateSchedule(schedule, later).scheduledTime).toBe(passed);
  expect(validateSchedule(sent, later)).toEqual({ scheduledDate: '', scheduledTime: '' });
  // '2030-01-15 08:00' differs from the sent '2030-01-15 08:30', so the time is compared with
  // `later` again.
  expect(validateSchedule({ ...sent, scheduledTime: '08:00' }, later).scheduledTime).toBe(passed);
});
