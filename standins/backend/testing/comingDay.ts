import { DAY } from '../clock';
import { localDay } from '../sample/time';

/** A day on which nobody has anything to do yet, however late these tests are run. */
export const COMING_DAY = localDay(Date.now() + 365 * DAY);
