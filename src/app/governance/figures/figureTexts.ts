/** Formats numbers for dashboards. A missing value becomes a dash, not a zero. */
import { isIsoDate } from '../../../text/time/dates';

type Figure = number | null | undefined;

const createNumberFormatter = (options: Intl.NumberFormatOptions) => {
  const format = new Intl.NumberFormat('pt-BR', options);
  return (figure: Figure) => (Number.isFinite(figure ?? Number.NaN) ? format.format(Number(figure)) : '—');
};

export const formatNumber = createNumberFormatter({ maximumFractionDigits: 3 });
export const formatScore = createNumberFormatter({ minimumFractionDigits: 2, maximumFractionDigits: 2 });
/** Formats a share from 0 to 1 as a percentage. */
export const formatPercentage = createNumberFormatter({
  style: 'percent',
  minimumFractionDigits: 1,
  maximumFractionDigits: 1,
});

/** Returns a date as "05/03", and any other text unchanged. */
export function formatDayAndMonth(day: string): string {
  return isIsoDate(day) ? day.slice(5).split('-').reverse().join('/') : day;
}
