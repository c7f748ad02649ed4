import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { COPY_REFETCH_INTERVAL } from '../../core/connection/phoneCopy';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { isTransientFailure } from '../../runner/saving/operationErrors';
import { useTargetDetailQueryKeys } from './detailQueries';
import { loadTarget } from './loadTarget';

/** Loads a target. If `isOffline`, sections that need the server can't be shown. */
export function useTargetDetails(id: string, targetWord: string) {
  const isUnreachable = useNetworkUnavailable();
  const isOpening = useRef(true);
  const query = useQuery({
    queryKey: useTargetDetailQueryKeys(id).detail,
    queryFn(reading) {
      // asks for the screen lock when the target is opened, not at every return to the app
      const isWaitedFor = isOpening.current && reading.client.getQueryData(reading.queryKey) === undefined;
      isOpening.current = false;
      return loadTarget(id, { targetWord, access: isWaitedFor ? 'unlock' : 'confirmed', query: reading });
    },
    refetchOnReconnect: false,
    // polls the server while the phone's copy is shown, unless the server has refused the request
    refetchInterval: ({ state: { data, error } }) =>
      !isUnreachable &&
      (!error || isTransientFailure(error)) &&
      data?._offlineCatalog === true &&
      COPY_REFETCH_INTERVAL,
    // always loads the latest data, as the editor also saves unchanged fields
    refetchOnMount: 'always',
  });

  // not `refetchOnReconnect`, as the shell reports a connection earlier than the browser
  const wasUnreachable = useRef(isUnreachable);
  const { refetch } = query;
  useEffect(() => {
    if (wasUnreachable.current && !isUnreachable) refetch();
    wasUnreachable.current = isUnreachable;
  }, [isUnreachable, refetch]);

  return { query, isUnreachable, isOffline: isUnreachable || query.data?._offlineCatalog === true };
}
