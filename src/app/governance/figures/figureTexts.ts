/** How figures are written. What there is nothing to say about is a dash, never a zero. */
import { isIsoDate } from '../../../text/time/dates';

type Figure = number | null | undefined;

const formatterOf = (options: Intl.NumberFormatOptions) => {
  const format = new Intl.NumberFormat('pt-BR', options);
  return (figure: Figure) => (Number.isFinite(figure ?? Number.NaN) ? format.format(Number(figure)) : '—');
};

export const wholeText = formatterOf({ maximumFractionDigits: 3 });
export const scoreText = formatterOf({ minimumFractionDigits: 2, maximumFractionDigits: 2 });
/** Of a share from 0 to 1. */
export const rateText = formatterOf({
  style: 'percent',
  minimumFractionDigits: 1,
  maximumFractionDigits: 1,
});

/** "05/03"; a text that is no day stays as it came. */
export function dayMonthText(day: string): string {
  return isIsoDate(day) ? day.slice(5).split('-').reverse().join('/') : day;
}
