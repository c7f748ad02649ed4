import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useNetworkUnavailable } from '../../core/useNetworkUnavailable';
import { useTargetDetailKeys } from './detailQueries';
import { loadTarget } from './loadTarget';

/** One target, and whether only that can be shown which needs no server. */
export function useTarget(id: string, targetWord: string) {
  const isUnreachable = useNetworkUnavailable();
  const query = useQuery({
    queryKey: useTargetDetailKeys(id).detail,
    queryFn: ({ signal }) => loadTarget(id, targetWord, signal),
    refetchOnReconnect: false,
  });

  // the phone's shell knows of the connection before the browser does
  const wasUnreachable = useRef(isUnreachable);
  const { refetch } = query;
  useEffect(() => {
    if (wasUnreachable.current && !isUnreachable) refetch();
    wasUnreachable.current = isUnreachable;
  }, [isUnreachable, refetch]);

  return { query, isOffline: isUnreachable || query.data?._offlineCatalog === true };
}
