/**
 * Executions are planned in São Paulo's time zone, which also decides what is today and now, whatever the device's
 * zone. Days are sent and stored as YYYY-MM-DD, which sorts as text.
 */
import { getDateTimeParts } from './dateTimeParts';

interface DayAndTime {
  /** YYYY-MM-DD */
  day: string;
  /** HH:MM; empty for a date without a time. */
  time: string;
}

function toSaoPauloDayAndTime(instant: Date): DayAndTime {
  const { year, month, day, hour, minute } = getDateTimeParts(instant, 'America/Sao_Paulo');
  return { day: `${year}-${month}-${day}`, time: `${hour}:${minute}` };
}

export function todayInSaoPaulo(now = new Date()): string {
  return toSaoPauloDayAndTime(now).day;
}

export function currentSaoPauloTime(now = new Date()): string {
  return toSaoPauloDayAndTime(now).time;
}

const DAY_SHAPE = /^\d{4}-\d{2}-\d{2}$/;

/** Whether the text is exactly a valid date as YYYY-MM-DD. */
export function isIsoDate(text: string): boolean {
  if (!DAY_SHAPE.test(text)) return false;
  const midnight = new Date(`${text}T00:00:00Z`);
  return !Number.isNaN(midnight.getTime()) && midnight.toISOString().startsWith(text);
}

/** Returns the date at the start of a stored value, with or without a time after it; empty if it is invalid. */
export function dateOnlyKey(value: string | null | undefined): string {
  const day = /^[\d-]+(?=$|[T\s])/.exec((value ?? '').trim())?.[0] ?? '';
  return isIsoDate(day) ? day : '';
}

/**
 * Like `isIsoDate`, but for a date that is being typed: ignores surrounding spaces, and rejects 0202, a half-typed
 * 2024.
 */
export function isValidIsoDate(text: string): boolean {
  const day = text.trim();
  return isIsoDate(day) && day >= '1000';
}

/** Completes a year of two digits; years from 70 on are of the last century. */
export function completeYear(digits: string): string {
  return `${Number(digits) < 70 ? 20 : 19}${digits}`;
}

/**
 * Reads a date as users type it, day first: 5/1/2027, 05.01.27, 050127 or 05012027, or 5/1, which is in the given year.
 * Also reads 2027-01-05, which may be pasted. Null for anything else.
 */
export function parseTypedDate(typed: string, usualYear: string): string | null {
  const text = typed.trim();
  const [, day = '', month = '', year = usualYear] =
    /^(\d\d?)[/.,-](\d\d?)(?:[/.,-](\d\d|\d{4})?)?$/.exec(text) ??
    /^(\d\d)(\d\d)(\d\d|\d{4})$/.exec(text) ??
    [];
  const fullYear = year.length === 2 ? completeYear(year) : year;
  const date = day ? `${fullYear}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : text;
  return isValidIsoDate(date) ? date : null;
}

/** Converts a timestamp of the server to day and time in São Paulo; a date without a time keeps its day. */
export function parseSaoPauloDayAndTime(value: string | null | undefined): DayAndTime | null {
  const text = (value ?? '').trim();
  if (DAY_SHAPE.test(text)) return isIsoDate(text) ? { day: text, time: '' } : null;
  const instant = new Date(text);
  return Number.isNaN(instant.getTime()) ? null : toSaoPauloDayAndTime(instant);
}

export function dayKeyOf(value: string | null | undefined): string | null {
  return parseSaoPauloDayAndTime(value)?.day ?? null;
}

/** Formats the date at the start of a text as DD/MM/YYYY; empty if there is none. */
export function isoDateToBr(value: string | null | undefined): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec((value ?? '').trim()) ?? [];
  return year ? `${day}/${month}/${year}` : '';
}

/** Returns the HH:MM at the start of a text; empty if there is none. */
export function leadingHourMinute(value: string | null | undefined): string {
  return /^(?:[01]\d|2[0-3]):[0-5]\d/.exec((value ?? '').trim())?.[0] ?? '';
}

/** Also accepts an empty text, as the time is optional. */
export function isValidHourMinute(text: string): boolean {
  return leadingHourMinute(text) === text;
}

/** Formats a timestamp as "03/05/2024, 07:30" in São Paulo's time zone; empty if it is invalid. */
export function formatSaoPauloDateTime(value: string | null | undefined): string {
  const moment = parseSaoPauloDayAndTime(value);
  return moment ? [isoDateToBr(moment.day), moment.time].filter(Boolean).join(', ') : '';
}
