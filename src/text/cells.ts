/** Formats values from the server for the cells of a list. */
import { formatNumberPtBr } from './numbers';
import { isIsoDate, isoDateToBr } from './time/dates';

const SHORT_DATE = new Intl.DateTimeFormat('pt-BR', { dateStyle: 'short' });
const SHORT_DATE_TIME = new Intl.DateTimeFormat('pt-BR', { dateStyle: 'short', timeStyle: 'short' });

export type CellFormat = 'boolean' | 'date' | 'datetime' | 'number';

/** Text or number from a record. Booleans are excluded, as `isShown && name` would be displayed as "false". */
export type CellText = string | number | null | undefined;

export const formatCellNumber = (value: unknown): string => formatNumberPtBr(asText(value).trim());

export function formatCellValue(value: unknown, format?: CellFormat): string {
  const text = String(value ?? '');
  if (!text) return '—';
  switch (format) {
    case 'boolean':
      return value === false || value === 0 ? 'Inativo' : 'Ativo';
    case 'date':
      return formatInstant(text, SHORT_DATE);
    case 'datetime':
      return formatInstant(text, SHORT_DATE_TIME);
    case 'number':
      return formatCellNumber(value) || '—';
    default:
      return text;
  }
}

export function asText(value: unknown): string {
  return String(value ?? '');
}

export function textOrDash(value: CellText): string {
  return asText(value).trim() || '—';
}

export function joinOrDash(parts: CellText[], separator: string): string {
  return (
    parts
      .map((part) => asText(part).trim())
      .filter(Boolean)
      .join(separator) || '—'
  );
}

export function codeAndNameOrDash(code: CellText, name: CellText): string {
  return joinOrDash([code, name], ' - ');
}

/**
 * Uses the device's time zone, except for dates without a time: parsed as midnight in UTC, they would become the day
 * before in Brazil.
 */
function formatInstant(text: string, formatter: Intl.DateTimeFormat): string {
  if (isIsoDate(text)) return isoDateToBr(text);
  const instant = new Date(text);
  return Number.isNaN(instant.getTime()) ? text : formatter.format(instant);
}
