import { useMutation, useQueryClient } from '@tanstack/react-query';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { normaliseError } from '../../../client/errors';
import {
  readMobileTargetsCatalog,
  receiveMobileTargetsAutomatically,
  syncMobileTargetsCatalog,
} from '../../../offline/targets/mobileTargetsCatalog';
import { errorCodeAndMessage } from '../../../text/data/codedErrors';
import { useAuth } from '../../core/session/authContext';

/** Updates the phone's copy of the targets: at once if forced, otherwise when it is due. */
export function useOfflineTargetsUpdate() {
  const user = useAuth().session?.user;
  const queryKey = ['phone-targets', user?.id, user?.empresa_id];
  const cache = useQueryClient();
  const updateMutation = useMutation({
    mutationKey: queryKey,
    // one update at a time: a download in progress may have started before the last change
    scope: { id: queryKey.join() },
    async mutationFn(isForced: boolean) {
      if (isForced) return syncMobileTargetsCatalog();
      await receiveMobileTargetsAutomatically();
      // if there is no copy yet, waits for the first download, which may be in progress
      return (await readMobileTargetsCatalog('confirmed')) ?? syncMobileTargetsCatalog();
    },
    async onSuccess(catalogue) {
      // cancels earlier reads, which would restore the old targets
      await cache.cancelQueries({ queryKey });
      cache.setQueryData(queryKey, catalogue);
    },
    onError(failure) {
      if (isAccessDenied(failure)) cache.setQueryData(queryKey, null);
    },
  });

  return {
    queryKey,
    updateMutation,
    /** On phones, makes a changed target available offline. */
    updateAfterChange() {
      if (isInAndroidApp()) updateMutation.mutate(true);
    },
  };
}

export const isOfflineAccessDenied = (failure: unknown) =>
  failure !== null && errorCodeAndMessage(failure).includes('DENIED');

export const isAccessDenied = (failure: unknown) =>
  isOfflineAccessDenied(failure) || [401, 403].includes(normaliseError(failure).status ?? 0);
