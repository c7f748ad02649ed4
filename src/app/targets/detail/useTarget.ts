import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { COPY_REFETCH_INTERVAL } from '../../core/connection/phoneCopy';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { isTransientFailure } from '../../runner/saving/operationErrors';
import { useTargetDetailKeys } from './detailQueries';
import { loadTarget } from './loadTarget';

/** One target, and whether only that can be shown which needs no server. */
export function useTarget(id: string, targetWord: string) {
  const isUnreachable = useNetworkUnavailable();
  const isOpening = useRef(true);
  const query = useQuery({
    queryKey: useTargetDetailKeys(id).detail,
    queryFn(reading) {
      // who refuses the phone's screen lock is asked again when they open a target, not with each return to the app
      const isWaitedFor = isOpening.current && reading.client.getQueryData(reading.queryKey) === undefined;
      isOpening.current = false;
      return loadTarget(id, { targetWord, access: isWaitedFor ? 'unlock' : 'confirmed', query: reading });
    },
    refetchOnReconnect: false,
    // a refusal is told, and stands
    refetchInterval: ({ state: { data, error } }) =>
      !isUnreachable &&
      (!error || isTransientFailure(error)) &&
      data?._offlineCatalog === true &&
      COPY_REFETCH_INTERVAL,
    // editing writes every field back, so it must not begin with what the list or an import has changed since
    refetchOnMount: 'always',
  });

  // the phone's shell knows of the connection before the browser does
  const wasUnreachable = useRef(isUnreachable);
  const { refetch } = query;
  useEffect(() => {
    if (wasUnreachable.current && !isUnreachable) refetch();
    wasUnreachable.current = isUnreachable;
  }, [isUnreachable, refetch]);

  return { query, isUnreachable, isOffline: isUnreachable || query.data?._offlineCatalog === true };
}
