/**
 * Shows the phone's copy of server data while a response is late. The response replaces the copy, however late it
 * comes; if the server refuses the request, the copy is removed.
 */
import type { QueryFunctionContext, UseQueryResult } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { useEffect } from 'react';
import { normaliseError } from '../../../client/errors';
import { useIsTakingLong } from '../widgets/loading/useCancellableWork';

/**
 * Milliseconds without a response before the phone's copy is shown. Most responses come sooner, so the screen rarely
 * changes twice.
 */
const COPY_DELAY = 5000;
/** Shorter delay after a late response, as a screen often sends several requests one after another. */
const SHORT_COPY_DELAY = 1000;
/** Milliseconds between retries of a request while the phone's copy is shown. */
export const COPY_REFETCH_INTERVAL = 10_000;

let wasResponseLate = false;
const getPhoneCopyDelay = () => (wasResponseLate ? SHORT_COPY_DELAY : COPY_DELAY);

/**
 * Whether a request failed without a response, so that the phone's copy may be shown. False for cancelled requests, as
 * their session is over.
 */
export const isMissingResponseError = (failure: unknown) =>
  !isCancel(failure) && normaliseError(failure).isNetworkError === true;

/**
 * Returns the server's response, or the phone's copy if no response comes. `readCopy` returns undefined if there is no
 * copy.
 */
export async function fetchOrReadPhoneCopy<Found>(
  { client, queryKey }: Pick<QueryFunctionContext, 'client' | 'queryKey'>,
  fetchResponse: () => Promise<Found>,
  readCopy: () => Promise<Found | undefined>,
): Promise<Found> {
  let isSettled = false;
  let isCopyShown = false;
  // reads the copy only once, as the user may have to unlock the phone
  let copy: Promise<Found | undefined> | undefined;
  const readCopyOnce = () => {
    copy ??= readCopy();
    return copy;
  };

  async function showCopy() {
    wasResponseLate = true;
    // data of an earlier response is already shown, so the copy isn't needed
    if (client.getQueryData(queryKey) !== undefined) return;
    // errors are ignored: they are only reported if the server doesn't respond either
    const found = await readCopyOnce().catch(() => undefined);
    if (isSettled || found === undefined) return;
    client.setQueryData(queryKey, found);
    isCopyShown = true;
  }

  const copyTimer = setTimeout(showCopy, getPhoneCopyDelay());
  try {
    const response = await fetchResponse();
    wasResponseLate = false;
    return response;
  } catch (failure) {
    const found = isMissingResponseError(failure) ? await readCopyOnce() : undefined;
    if (found !== undefined) return found;
    const isRefused = (normaliseError(failure).status ?? 500) < 500;
    if (isRefused) {
      wasResponseLate = false;
      const query = isCopyShown ? client.getQueryCache().find({ queryKey, exact: true }) : undefined;
      query?.setState({ data: undefined, status: 'pending' });
    }
    throw failure;
  } finally {
    isSettled = true;
    clearTimeout(copyTimer);
  }
}

/** Whether a query's response is late, for screens that load the phone's copy separately. */
export function useIsResponseLate(query: UseQueryResult): boolean {
  const { isFetching, isPending, isPlaceholderData, dataUpdatedAt } = query;
  useEffect(() => {
    if (dataUpdatedAt > 0) wasResponseLate = false;
  }, [dataUpdatedAt]);
  return useIsTakingLong(isFetching && (isPending || isPlaceholderData), getPhoneCopyDelay());
}
