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

/** Brings the phone's own copy of the targets up to date: at once when forced, else when it is time. */
export function useCatalogueRenewal() {
  const user = useAuth().session?.user;
  const queryKey = ['phone-targets', user?.id, user?.empresa_id];
  const cache = useQueryClient();
  const renewal = useMutation({
    mutationKey: queryKey,
    // one after the other: a download that is under way may have begun before the last change
    scope: { id: queryKey.join() },
    async mutationFn(isForced: boolean) {
      if (isForced) return syncMobileTargetsCatalog();
      await receiveMobileTargetsAutomatically();
      // the first download may be under way already: whoever has nothing to show waits for it
      return (await readMobileTargetsCatalog('confirmed')) ?? syncMobileTargetsCatalog();
    },
    async onSuccess(catalogue) {
      // a reading that began before would bring the targets of before
      await cache.cancelQueries({ queryKey });
      cache.setQueryData(queryKey, catalogue);
    },
    onError(failure) {
      if (isRefused(failure)) cache.setQueryData(queryKey, null);
    },
  });

  return {
    queryKey,
    renewal,
    /** A phone goes on with what was changed here, also without a connection. */
    renewAfterChange() {
      if (isInAndroidApp()) renewal.mutate(true);
    },
  };
}

export const isDenied = (failure: unknown) =>
  failure !== null && errorCodeAndMessage(failure).includes('DENIED');

export const isRefused = (failure: unknown) =>
  isDenied(failure) || [401, 403].includes(normaliseError(failure).status ?? 0);
