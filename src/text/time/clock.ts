/** What calendar and clock show, each as text with leading zeros. */
export interface ClockReading {
  year: string;
  month: string;
  day: string;
  hour: string;
  minute: string;
}

/** Making a format costs far more than using it, and long lists and reports read the clock for every row. */
const formats = new Map<string | undefined, Intl.DateTimeFormat>();

function formatOf(timeZone: string | undefined): Intl.DateTimeFormat {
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

/** In the device's own zone unless another is named. */
export function readClock(instant: Date, timeZone?: string): ClockReading {
  const parts = formatOf(timeZone).formatToParts(instant);
  return Object.fromEntries(parts.map(({ type, value }) => [type, value])) as unknown as ClockReading;
}
