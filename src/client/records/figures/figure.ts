/** What rows of figures are made of. */
import { number, text, transform } from '../../../text/data/schema';

/** Null where there is nothing to count. */
export const figure = number(null);

/** One that no calendar has is as good as none. */
export const moment = transform(text(null), (sent) => (Number.isNaN(Date.parse(sent ?? '')) ? null : sent));
