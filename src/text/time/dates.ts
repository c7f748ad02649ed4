/**
 * Days and times. Work is planned by São Paulo's calendar and clock: what is today and now comes from there,
 * wherever the device believes to be. A day travels and is stored as YYYY-MM-DD, which sorts as text.
 */
import { readClock } from './clock';

interface Moment {
  /** YYYY-MM-DD */
  day: string;
  /** HH:MM; empty for a plain day. */
  time: string;
}

function readSaoPauloClock(instant: Date): Moment {
  const { year, month, day, hour, minute } = readClock(instant, 'America/Sao_Paulo');
  return { day: `${year}-${month}-${day}`, time: `${hour}:${minute}` };
}

export function todayInSaoPaulo(now = new Date()): string {
  return readSaoPauloClock(now).day;
}

export function currentSaoPauloTime(now = new Date()): string {
  return readSaoPauloClock(now).time;
}

const DAY_SHAPE = /^\d{4}-\d{2}-\d{2}$/;

/** Whether the text is exactly a day that the calendar has. */
export function isIsoDate(text: string): boolean {
  if (!DAY_SHAPE.test(text)) return false;
  const midnight = new Date(`${text}T00:00:00Z`);
  return !Number.isNaN(midnight.getTime()) && midnight.toISOString().startsWith(text);
}

/** The day at the beginning of a stored date, with or without a time after it; empty when the calendar has none such. */
export function dateOnlyKey(value: string | null | undefined): string {
  const day = /^[\d-]+(?=$|[T\s])/.exec((value ?? '').trim())?.[0] ?? '';
  return isIsoDate(day) ? day : '';
}

/** The same of a day being typed: blanks around it are harmless, and the year 0024 is a 2024 half written. */
export function isValidIsoDate(text: string): boolean {
  const day = text.trim();
  return isIsoDate(day) && day >= '0100';
}

/** What São Paulo's calendar and clock show at an instant that the server wrote; a plain day stays that day. */
export function saoPauloMoment(value: string | null | undefined): Moment | null {
  const text = (value ?? '').trim();
  if (DAY_SHAPE.test(text)) return isIsoDate(text) ? { day: text, time: '' } : null;
  const instant = new Date(text);
  return Number.isNaN(instant.getTime()) ? null : readSaoPauloClock(instant);
}

export function dayKeyOf(value: string | null | undefined): string | null {
  return saoPauloMoment(value)?.day ?? null;
}

/** DD/MM/YYYY of a text that begins with a day, else empty. */
export function isoDateToBr(value: string | null | undefined): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec((value ?? '').trim()) ?? [];
  return year ? `${day}/${month}/${year}` : '';
}

/** HH:MM of a text that begins with a time of day, else empty. */
export function leadingHourMinute(value: string | null | undefined): string {
  return /^(?:[01]\d|2[0-3]):[0-5]\d/.exec((value ?? '').trim())?.[0] ?? '';
}

/** For an optional time: none is as good as HH:MM. */
export function isValidHourMinute(text: string): boolean {
  return leadingHourMinute(text) === text;
}

/** An instant as "03/05/2024, 07:30" in São Paulo; empty when there is none. */
export function formatSaoPauloDateTime(value: string | null | undefined): string {
  const moment = saoPauloMoment(value);
  return moment ? [isoDateToBr(moment.day), moment.time].filter(Boolean).join(', ') : '';
}
