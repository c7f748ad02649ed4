/** What a phone does for its worker when the server gives no answer. A refusal of the server always stands. */
import { isCancel } from 'axios';
import { normaliseError } from '../../../../client/errors';

/** What was cancelled belongs to a session that is over: nothing stands in for it. */
function isUnanswered(failure: unknown): boolean {
  return !isCancel(failure) && normaliseError(failure).isNetworkError === true;
}

/** Absent in a browser. */
interface PhoneCopy<Item> {
  isOffline: boolean;
  read: () => Promise<Item[]>;
  keep: (items: Item[]) => unknown;
}

export async function readWithPhone<Item>(
  ask: () => Promise<Item[]>,
  phone: PhoneCopy<Item> | null,
): Promise<Item[]> {
  if (phone?.isOffline) return phone.read();
  try {
    const items = await ask();
    phone?.keep(items);
    return items;
  } catch (failure) {
    const kept = phone && isUnanswered(failure) ? await phone.read().catch(() => []) : [];
    if (kept.length === 0) throw failure;
    return kept;
  }
}

interface Creation {
  send: () => Promise<unknown>;
  /** Creates it on the phone, under the same key: the server may have it although its answer was lost. */
  phone: { isOffline: boolean; create: () => Promise<unknown> } | null;
}

/** Tells where the execution is now. */
export async function createWithPhone({ send, phone }: Creation): Promise<'server' | 'phone'> {
  if (!phone?.isOffline) {
    try {
      await send();
      return 'server';
    } catch (failure) {
      if (!phone || !isUnanswered(failure)) throw failure;
    }
  }
  await phone.create();
  return 'phone';
}
