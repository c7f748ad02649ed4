/**
 * The phone's copies of what the server says, for as long as it doesn't say it. Whoever looks at a copy gets the response
 * in its place, however late that comes; a refusal takes it away.
 */
import type { QueryFunctionContext, UseQueryResult } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { useEffect } from 'react';
import { normaliseError } from '../../../client/errors';
import { useIsTakingLong } from '../widgets/loading/useCancellableWork';

/** In milliseconds. Most responses come sooner, and nothing on the screen changes twice. */
const PATIENCE = 5000;
/** One screen mostly asks several things in turn: on a line that was silent just now, the next copy shows sooner. */
const SHORT_PATIENCE = 1000;
/** How often a server that hasn't responded is asked again, while the phone's copy stands in for it. */
export const COPY_PAUSE = 10_000;

let wasSilent = false;
const patience = () => (wasSilent ? SHORT_PATIENCE : PATIENCE);

/** No response of the server. What was cancelled belongs to a session that is over: nothing stands in for it. */
export const hasNoResponse = (failure: unknown) =>
  !isCancel(failure) && normaliseError(failure).isNetworkError === true;

/** For the function of a query. `readCopy` finds nothing where the phone has none. */
export async function responseOrCopy<Found>(
  { client, queryKey }: Pick<QueryFunctionContext, 'client' | 'queryKey'>,
  ask: () => Promise<Found>,
  readCopy: () => Promise<Found | undefined>,
): Promise<Found> {
  let isSettled = false;
  let isCopyShown = false;
  // once, as it may ask for the phone's screen lock
  let copy: Promise<Found | undefined> | undefined;
  const findCopy = () => {
    copy ??= readCopy();
    return copy;
  };

  async function showCopy() {
    wasSilent = true;
    // what was read before is as good
    if (client.getQueryData(queryKey) !== undefined) return;
    // why there is none is told if no response comes at all
    const found = await findCopy().catch(() => undefined);
    if (isSettled || found === undefined) return;
    client.setQueryData(queryKey, found);
    isCopyShown = true;
  }

  const silence = setTimeout(showCopy, patience());
  try {
    const response = await ask();
    wasSilent = false;
    return response;
  } catch (failure) {
    const found = hasNoResponse(failure) ? await findCopy() : undefined;
    if (found !== undefined) return found;
    const isRefused = (normaliseError(failure).status ?? 500) < 500;
    if (isRefused) {
      wasSilent = false;
      const query = isCopyShown ? client.getQueryCache().find({ queryKey, exact: true }) : undefined;
      query?.setState({ data: undefined, status: 'pending' });
    }
    throw failure;
  } finally {
    isSettled = true;
    clearTimeout(silence);
  }
}

/** For screens that hold copy and response apart: whether the copy should stand in for what the query is to bring. */
export function useSilentLine(query: UseQueryResult): boolean {
  const { isFetching, isPending, isPlaceholderData, dataUpdatedAt } = query;
  useEffect(() => {
    if (dataUpdatedAt > 0) wasSilent = false;
  }, [dataUpdatedAt]);
  return useIsTakingLong(isFetching && (isPending || isPlaceholderData), patience());
}
