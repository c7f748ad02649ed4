/** Parts of a date and time, as text with leading zeros. */
export interface DateTimeParts {
  year: string;
  month: string;
  day: string;
  hour: string;
  minute: string;
}

/** Cache by time zone: creating a format takes far longer than using it, and long lists format a date in every row. */
const formats = new Map<string | undefined, Intl.DateTimeFormat>();

function getDateTimeFormat(timeZone: string | undefined): Intl.DateTimeFormat {
  const known = formats.get(timeZone);
  if (known) return known;
  const format = new Intl.DateTimeFormat('pt-BR', {
    timeZone,
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  });
  formats.set(timeZone, format);
  return format;
}

/** Uses the device's time zone unless another one is given. */
export function getDateTimeParts(instant: Date, timeZone?: string): DateTimeParts {
  const parts = getDateTimeFormat(timeZone).formatToParts(instant);
  return Object.fromEntries(parts.map(({ type, value }) => [type, value])) as unknown as DateTimeParts;
}
