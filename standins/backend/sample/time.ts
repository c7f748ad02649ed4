import { DAY, HOUR, MINUTE } from '../clock';

/** São Paulo has the same offset from UTC all year round. */
const SAO_PAULO_OFFSET = 3 * HOUR;

/** Times relative to the start of the backend, so that the sample data is always recent. */
export class SampleTime {
  constructor(readonly now: number) {}

  /** Returns the timestamp of a local time in São Paulo, so many days from today. */
  at(daysFromToday: number, hour: number, minute = 0): number {
    const today = Math.floor((this.now - SAO_PAULO_OFFSET) / DAY) * DAY;
    return today + SAO_PAULO_OFFSET + daysFromToday * DAY + hour * HOUR + minute * MINUTE;
  }
}

export const toIsoTime = (time: number) => new Date(time).toISOString();

/** Date and time in São Paulo. */
export const toLocalDate = (time: number) => toIsoTime(time - SAO_PAULO_OFFSET).slice(0, 10);
export const toLocalTime = (time: number) => toIsoTime(time - SAO_PAULO_OFFSET).slice(11, 16);
