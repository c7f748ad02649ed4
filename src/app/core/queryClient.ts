import { onlineManager, QueryClient } from '@tanstack/react-query';
import { isTimeoutError } from '../../client/errors';

/** A lost response mostly comes at the second try. After a long silence people should hear of it first. */
export const tryTwice = (failures: number, failure: Error) => failures < 1 && !isTimeoutError(failure);

/**
 * Everything that the server has said, for all screens. Without a connection, work runs and fails as it
 * does with one: screens can say so, and what the phone keeps itself can still be read.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 20_000,
      retry: tryTwice,
      networkMode: 'always',
      // the mode above would turn it off
      refetchOnReconnect: true,
    },
    mutations: { networkMode: 'always' },
  },
});

// It takes a connection for granted until one is lost, and would not notice the first one of a page that started without.
onlineManager.setOnline(navigator.onLine);
