/**
 * What was sent of each record, by its id and from whichever screen. Until that has ended the server may still tell the
 * record as it was, and lists may for longer: whoever opened it so would think their change lost.
 */
const sendings = new Map<string, Promise<unknown>>();

/** To be told of whatever is sent, before it is known what becomes of it. */
export function noteSending(id: string, sending: Promise<unknown>): void {
  sendings.set(id, Promise.allSettled([sendings.get(id), sending]));
}

export const wasSent = (id: string): boolean => sendings.has(id);

/** Ends with the last of what was sent, however that went. */
export async function endOfSending(id: string): Promise<void> {
  await sendings.get(id);
}
