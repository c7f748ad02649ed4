import { DAY } from '../clock';
import { toLocalDate } from '../sample/time';

/** A day without scheduled executions, whenever the tests run. */
export const COMING_DAY = toLocalDate(Date.now() + 365 * DAY);
