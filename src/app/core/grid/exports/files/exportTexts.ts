/** The names of exported files, and the dates inside them. */
import { getDateTimeParts } from '../../../../../text/time/dateTimeParts';

export const EXPORT_TIME_ZONE = 'America/Sao_Paulo';

/** Returns e.g. "05/03/2024 14:07", or "—" for an invalid date. */
export function formatExportDateTime(
  value: Date | string | null | undefined,
  timeZone = EXPORT_TIME_ZONE,
): string {
  const date = new Date(value || Number.NaN);
  if (Number.isNaN(date.getTime())) return '—';
  const { day, month, year, hour, minute } = getDateTimeParts(date, timeZone);
  return `${day}/${month}/${year} ${hour}:${minute}`;
}

function fileTimestamp(date: Date, timeZone?: string): string {
  const { day, month, year, hour, minute } = getDateTimeParts(date, timeZone);
  return `${year}-${month}-${day}_${hour}${minute}`;
}

/** Reduces a text to lower-case letters, digits and "_", which every file system and mail program accepts. */
export function slugForFileName(text: string, whenEmpty = 'dados'): string {
  const slug = text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^a-z0-9]+/gi, '_')
    .replace(/^_|_$/g, '')
    .toLowerCase();
  return slug || whenEmpty;
}

export function gridPdfFileName(title: string, date: Date, timeZone = EXPORT_TIME_ZONE): string {
  return `${slugForFileName(title, 'relatorio')}_${fileTimestamp(date, timeZone)}.pdf`;
}

/** Uses the device's time zone, unlike PDF reports. */
export function spreadsheetFileName(slug: string, date: Date): string {
  return `${slug}_${fileTimestamp(date)}.xlsx`;
}
