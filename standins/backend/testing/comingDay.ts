import { DAY } from '../clock';
import { localDay } from '../sample/time';

/** A day without scheduled executions, whenever the tests run. */
export const COMING_DAY = localDay(Date.now() + 365 * DAY);
