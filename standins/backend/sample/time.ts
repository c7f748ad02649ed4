import { DAY, HOUR, MINUTE } from '../clock';

/** São Paulo keeps one offset from UTC all year round. */
const SAO_PAULO_OFFSET = 3 * HOUR;

/** Moments around the start of the backend, so that the sample always looks like this week's work. */
export class SampleTime {
  constructor(readonly now: number) {}

  /** The instant when clocks in São Paulo show this time, so many days from today. */
  at(daysFromToday: number, hour: number, minute = 0): number {
    const today = Math.floor((this.now - SAO_PAULO_OFFSET) / DAY) * DAY;
    return today + SAO_PAULO_OFFSET + daysFromToday * DAY + hour * HOUR + minute * MINUTE;
  }
}

export const instant = (time: number) => new Date(time).toISOString();

/** The day and the time that clocks in São Paulo show. */
export const localDay = (time: number) => instant(time - SAO_PAULO_OFFSET).slice(0, 10);
export const localTime = (time: number) => instant(time - SAO_PAULO_OFFSET).slice(11, 16);
