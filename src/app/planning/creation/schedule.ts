/** The day and time for which executions are planned, while they are being typed. */
import {
  INVALID_SCHEDULED_DATE_MESSAGE,
  INVALID_TIME_MESSAGE,
  validateScheduledDateTime,
} from '../../../text/time/scheduledDateTime';

export interface Schedule {
  scheduledDate: string;
  scheduledTime: string;
  /** A browser hands out an empty text for what is half typed. */
  isDateUnreadable?: boolean;
  isTimeUnreadable?: boolean;
}

/** Empty texts where nothing is wrong. */
export function scheduleErrors(schedule: Schedule, now = new Date()) {
  const { scheduledDate, scheduledTime, isDateUnreadable, isTimeUnreadable } = schedule;
  const { dateError, timeError } = validateScheduledDateTime(scheduledDate, scheduledTime, now, {
    dateError: isDateUnreadable ? INVALID_SCHEDULED_DATE_MESSAGE : '',
    timeError: isTimeUnreadable ? INVALID_TIME_MESSAGE : '',
  });
  return {
    scheduledDate: dateError || (scheduledDate ? '' : 'Informe a data programada.'),
    scheduledTime: timeError,
  };
}
