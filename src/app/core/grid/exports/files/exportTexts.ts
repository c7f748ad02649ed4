/** The names of exported files, and the dates inside them. */
import { getDateTimeParts } from '../../../../../text/time/dateTimeParts';

export const EXPORT_TIME_ZONE = 'America/Sao_Paulo';

/** "05/03/2024 14:07", or "—" for what is no date. */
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

/** Small letters, digits and "_" only: what every file system and mail program takes. */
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

/** Spreadsheets carry the time of the device they were made on. */
export function spreadsheetFileName(slug: string, date: Date): string {
  return `${slug}_${fileTimestamp(date)}.xlsx`;
}
