import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { isOwnRecord } from '../../../offline/vault/transactions/offlineScope';
import { executionQueryKeys } from '../executions/executionQueries';
import { renew } from '../saving/renew';
import { useOfflineIdentity } from '../session/useOfflineIdentity';

/** What the phone sends by itself is news for whatever screen is open meanwhile. */
export function useSentWork(): void {
  const cache = useQueryClient();
  const identity = useOfflineIdentity();
  useEffect(() => {
    if (!identity) return;
    const onSettled = ({ detail }: WindowEventMap[typeof OFFLINE_OUTBOX_SETTLED_EVENT]) => {
      // what a round has sent was told before its end
      if (!isOwnRecord(detail, identity) || detail.isRound) return;
      void renew(cache, 'phoneWork');
      // marked as old, these rows couldn't be used until the news are there
      void cache.refetchQueries({ queryKey: executionQueryKeys.lists, type: 'active' });
    };
    window.addEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, onSettled);
    return () => window.removeEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, onSettled);
  }, [cache, identity]);
}
