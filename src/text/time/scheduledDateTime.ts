/** Validates and formats the date and time when an execution is due. */
import {
  currentSaoPauloTime,
  dayKeyOf,
  formatSaoPauloDateTime,
  isoDateToBr,
  isValidHourMinute,
  isValidIsoDate,
  leadingHourMinute,
  parseSaoPauloDayAndTime,
  todayInSaoPaulo,
} from './dates';

export const SCHEDULED_DATE_PAST_MESSAGE = 'A Data programada não pode ser anterior a hoje.';
export const SCHEDULED_TIME_PAST_MESSAGE = 'A Hora programada não pode ser anterior ao horário atual.';
export const INVALID_SCHEDULED_DATE_MESSAGE = 'Informe uma Data programada válida.';
export const INVALID_TIME_MESSAGE = 'Informe uma Hora válida.';

export interface ScheduleErrors {
  dateError: string;
  timeError: string;
}

const NO_ERRORS: ScheduleErrors = { dateError: '', timeError: '' };

/**
 * Returns at most one of the two errors. `presetErrors` are errors that only the screen can detect, as a browser
 * returns an empty text for a date that it can't parse. An empty date isn't an error, as screens check that themselves.
 */
export function validateScheduledDateTime(
  date: string,
  time: string,
  now = new Date(),
  presetErrors: Partial<ScheduleErrors> = {},
): ScheduleErrors {
  if (presetErrors.dateError) return { ...NO_ERRORS, dateError: presetErrors.dateError };
  if (presetErrors.timeError) return { ...NO_ERRORS, timeError: presetErrors.timeError };
  const day = date.trim();
  if (!day) return NO_ERRORS;
  if (!isValidIsoDate(day)) return { ...NO_ERRORS, dateError: INVALID_SCHEDULED_DATE_MESSAGE };
  if (!isValidHourMinute(time)) return { ...NO_ERRORS, timeError: INVALID_TIME_MESSAGE };
  const today = todayInSaoPaulo(now);
  if (day < today) return { ...NO_ERRORS, dateError: SCHEDULED_DATE_PAST_MESSAGE };
  if (day === today && time && time < currentSaoPauloTime(now)) {
    return { ...NO_ERRORS, timeError: SCHEDULED_TIME_PAST_MESSAGE };
  }
  return NO_ERRORS;
}

/** Formats "03/05/2024 - 07:30" for lists and details; only the day if there is no time. */
export function formatScheduledDateTime(
  date: string | null | undefined,
  time: string | null | undefined,
  instant: string | null | undefined,
): string {
  const day = isoDateToBr(date);
  if (!day) return formatSaoPauloDateTime(instant) || '—';
  return [day, leadingHourMinute(time)].filter(Boolean).join(' - ');
}

/** Formats "03/05/2024 07:30" for the cards on phones. */
export function scheduledDateTimeText(
  date: string | null | undefined,
  time: string | null | undefined,
  instant: string | null | undefined,
): string {
  const day = dayKeyOf(date);
  const moment = day ? { day, time: leadingHourMinute(time) } : parseSaoPauloDayAndTime(instant);
  return moment ? `${isoDateToBr(moment.day)} ${moment.time}`.trim() : '—';
}
