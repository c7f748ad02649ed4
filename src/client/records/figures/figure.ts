/** Schemas that all statistics use. */
import { number, text, transform } from '../../../text/data/schema';

/** Number in a statistic; null if there is nothing to count. */
export const figure = number(null);

/** Timestamp; null if it isn't a valid date. */
export const validTimestamp = transform(text(null), (sent) =>
  Number.isNaN(Date.parse(sent ?? '')) ? null : sent,
);
