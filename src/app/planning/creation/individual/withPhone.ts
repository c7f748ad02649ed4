/** What a phone does for its worker when the server gives no response. A refusal of the server always stands. */
import type { QueryFunctionContext } from '@tanstack/react-query';
import { fetchOrReadCopy, hasNoResponse } from '../../../core/connection/phoneCopy';

/** Absent in a browser. */
interface PhoneCopy<Item> {
  isOffline: boolean;
  read: () => Promise<Item[]>;
  keep: (items: Item[]) => unknown;
}

export async function readWithPhone<Item>(
  query: Pick<QueryFunctionContext, 'client' | 'queryKey'>,
  ask: () => Promise<Item[]>,
  phone: PhoneCopy<Item> | null,
): Promise<Item[]> {
  if (!phone) return ask();
  if (phone.isOffline) return phone.read();
  return fetchOrReadCopy(
    query,
    async () => {
      const items = await ask();
      phone.keep(items);
      return items;
    },
    async () => {
      const kept = await phone.read().catch(() => []);
      return kept.length > 0 ? kept : undefined;
    },
  );
}

interface Creation {
  send: () => Promise<unknown>;
  /** Creates it on the phone, under the same key: the server may have it although its response was lost. */
  phone: { isOffline: boolean; create: () => Promise<unknown> } | null;
}

/** Tells where the execution is now. */
export async function createWithPhone({ send, phone }: Creation): Promise<'server' | 'phone'> {
  if (!phone?.isOffline) {
    try {
      await send();
      return 'server';
    } catch (failure) {
      if (!phone || !hasNoResponse(failure)) throw failure;
    }
  }
  await phone.create();
  return 'phone';
}
