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
  /** The moment that the server was sent last. */
  sentMoment?: string;
}

export const momentOf = ({ scheduledDate, scheduledTime }: Schedule) => `${scheduledDate} ${scheduledTime}`;

/**
 * Empty texts where nothing is wrong. Only the server knows whether what was sent is there although its response
 * got lost, and it recognises nothing but the same moment: people aren't made to choose a later one when it has passed.
 */
export function scheduleErrors(schedule: Schedule, now = new Date()) {
  const { scheduledDate, scheduledTime, isDateUnreadable, isTimeUnreadable, sentMoment } = schedule;
  const asOf = sentMoment === momentOf(schedule) ? new Date(0) : now;
  const { dateError, timeError } = validateScheduledDateTime(scheduledDate, scheduledTime, asOf, {
    dateError: isDateUnreadable ? INVALID_SCHEDULED_DATE_MESSAGE : '',
    timeError: isTimeUnreadable ? INVALID_TIME_MESSAGE : '',
  });
  return {
    scheduledDate: dateError || (scheduledDate ? '' : 'Informe a data programada.'),
    scheduledTime: timeError,
  };
}
