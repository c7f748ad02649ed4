/**
 * Shared checks for the records: readable dates, JSON size in UTF-8 bytes, and expiry.
 */
export const isDateText = (value: unknown) => typeof value === 'string' && !Number.isNaN(Date.parse(value));

export const countJsonBytes = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).length;

/**
 * Uses the phone's clock. The moment itself already counts as past, while unreadable text gives
 * false.
 */
export const isInPast = (moment: string) => Date.now() >= Date.parse(moment);
