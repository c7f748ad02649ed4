/**
 * Changes of each record that were sent, by its id. Until they have ended, the server may return the old record, and
 * lists may do so for longer: a user who opens that would think that the change was lost.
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
