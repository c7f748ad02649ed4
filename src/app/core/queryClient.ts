import { QueryClient } from '@tanstack/react-query';

/**
 * Everything that the server has answered, for all screens. Without a connection, work runs and fails as it
 * does with one: screens can say so, and what the phone keeps itself can still be read.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 20_000,
      retry: 1,
      networkMode: 'always',
      // the mode above would turn it off
      refetchOnReconnect: true,
    },
    mutations: { networkMode: 'always' },
  },
});
