import { onlineManager, QueryClient } from '@tanstack/react-query';
import { isTimeoutError } from '../../client/errors';

/** Retries a failed request once, but not after a timeout: the user has waited long enough to see the error. */
export const shouldRetryOnce = (failures: number, failure: Error) => failures < 1 && !isTimeoutError(failure);

/**
 * Caches server responses for all screens. Requests are also sent while the browser reports no connection: screens can
 * then show the error, and data that the phone has stored can still be read.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 20_000,
      retry: shouldRetryOnce,
      networkMode: 'always',
      // must be set, as `networkMode: 'always'` turns it off
      refetchOnReconnect: true,
    },
    mutations: { networkMode: 'always' },
  },
});

// the library assumes a connection at first: a page opened offline would miss the first reconnect
onlineManager.setOnline(navigator.onLine);
