/**
 * If the server doesn't respond, lists are read from the phone's copy, and executions are created on the phone. An
 * error from the server is final.
 */
import type { QueryFunctionContext } from '@tanstack/react-query';
import { fetchOrReadPhoneCopy, isMissingResponseError } from '../../../core/connection/phoneCopy';

/** Access to the phone's copy of a list; null in a browser. */
interface PhoneCopy<Item> {
  isOffline: boolean;
  read: () => Promise<Item[]>;
  store: (items: Item[]) => unknown;
}

export async function loadFromServerOrPhone<Item>(
  query: Pick<QueryFunctionContext, 'client' | 'queryKey'>,
  loadFromServer: () => Promise<Item[]>,
  phone: PhoneCopy<Item> | null,
): Promise<Item[]> {
  if (!phone) return loadFromServer();
  if (phone.isOffline) return phone.read();
  return fetchOrReadPhoneCopy(
    query,
    async () => {
      const items = await loadFromServer();
      phone.store(items);
      return items;
    },
    async () => {
      const kept = await phone.read().catch(() => []);
      return kept.length > 0 ? kept : undefined;
    },
  );
}

interface FallbackCreation {
  send: () => Promise<unknown>;
  /**
   * Creates the execution on the phone with the same idempotency key, as the server may have created it although its
   * response was lost.
   */
  phone: { isOffline: boolean; create: () => Promise<unknown> } | null;
}

/** Returns where the execution was created. */
export async function createOnServerOrPhone({ send, phone }: FallbackCreation): Promise<'server' | 'phone'> {
  if (!phone?.isOffline) {
    try {
      await send();
      return 'server';
    } catch (failure) {
      if (!phone || !isMissingResponseError(failure)) throw failure;
    }
  }
  await phone.create();
  return 'phone';
}
