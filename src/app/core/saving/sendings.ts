/**
 * Changes of each record that were sent, by its id. Until they have ended, the server may return the old record, and
 * lists may do so for longer: a user who opens that would think that the change was lost.
 */
const sendings = new Map<string, Promise<unknown>>();

/** Call this for each change when it is sent, before its outcome is known. */
export function noteSending(id: string, sending: Promise<unknown>): void {
  sendings.set(id, Promise.allSettled([sendings.get(id), sending]));
}

export const wasSent = (id: string): boolean => sendings.has(id);

/** Resolves when all sent changes of the record have ended, successfully or not. */
export async function endOfSending(id: string): Promise<void> {
  await sendings.get(id);
}
