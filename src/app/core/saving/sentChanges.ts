/**
 * Sent changes of each record, by the record's id. Until they have ended, the server may return the old record, and the
 * user would think that the change was lost.
 */
const sentChanges = new Map<string, Promise<unknown>>();

/** Call this for each change when it is sent, before its outcome is known. */
export function trackSentChange(id: string, sending: Promise<unknown>): void {
  sentChanges.set(id, Promise.allSettled([sentChanges.get(id), sending]));
}

export const wasChangeSent = (id: string): boolean => sentChanges.has(id);

/** Resolves when all sent changes of the record have ended, successfully or not. */
export async function waitForSentChanges(id: string): Promise<void> {
  await sentChanges.get(id);
}
