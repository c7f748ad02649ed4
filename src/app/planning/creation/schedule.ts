/** Date and time of planned executions, as typed by the user. */
import {
  INVALID_SCHEDULED_DATE_MESSAGE,
  INVALID_TIME_MESSAGE,
  validateScheduledDateTime,
} from '../../../text/time/scheduledDateTime';

export interface Schedule {
  scheduledDate: string;
  scheduledTime: string;
  /** Whether the typed date is incomplete, as browsers then return an empty text. */
  isDateUnreadable?: boolean;
  isTimeUnreadable?: boolean;
  /** Date and time in the last request. */
  sentMoment?: string;
}

export const joinDateAndTime = ({ scheduledDate, scheduledTime }: Schedule) =>
  `${scheduledDate} ${scheduledTime}`;

/**
 * Returns errors for date and time, or empty texts. If the time has passed since the first attempt, it stays valid:
 * after a lost response, exactly the same request must be sent again.
 */
export function validateSchedule(schedule: Schedule, now = new Date()) {
  const { scheduledDate, scheduledTime, isDateUnreadable, isTimeUnreadable, sentMoment } = schedule;
  const asOf = sentMoment === joinDateAndTime(schedule) ? new Date(0) : now;
  const { dateError, timeError } = validateScheduledDateTime(scheduledDate, scheduledTime, asOf, {
    dateError: isDateUnreadable ? INVALID_SCHEDULED_DATE_MESSAGE : '',
    timeError: isTimeUnreadable ? INVALID_TIME_MESSAGE : '',
  });
  return {
    scheduledDate: dateError || (scheduledDate ? '' : 'Informe a data programada.'),
    scheduledTime: timeError,
  };
}
