/** What rows of figures are made of. */
import { derived, number, text } from '../../../text/data/door';

/** Null where there is nothing to count. */
export const figure = number(null);

/** One that no calendar has is as good as none. */
export const moment = derived(text(null), (sent) => (Number.isNaN(Date.parse(sent ?? '')) ? null : sent));
