import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { normaliseError } from '../../../client/errors';
import { isNetworkFailure } from '../../../client/networkFailure';
import {
  readMobileTargetsCatalog,
  receiveMobileTargetsAutomatically,
  syncMobileTargetsCatalog,
} from '../../../offline/targets/mobileTargetsCatalog';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { failureText } from '../../../text/data/codedErrors';
import { useAuth } from '../../core/session/authContext';
import { useNetworkUnavailable } from '../../core/useNetworkUnavailable';

/**
 * The phone's own copy of the targets. It is there at once, and renewed whenever the server can be reached. Whoever may
 * not see targets any more sees none, not even those of before.
 */
export function useTargetsCatalogue(refreshSignal: number, targetPlural: string) {
  const user = useAuth().session?.user;
  const queryKey = ['phone-targets', user?.id, user?.empresa_id];
  const cache = useQueryClient();
  const isOffline = useNetworkUnavailable();

  const stored = useQuery({
    queryKey,
    queryFn: () => readMobileTargetsCatalog(),
    retry: false,
    refetchOnWindowFocus: false,
  });
  const renewal = useMutation({
    // one after the other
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

  async function renew(isForced: boolean) {
    if (renewal.isPending || offlineNetworkUnavailable()) return;
    await renewal.mutateAsync(isForced).catch(() => {
      // the mutation keeps the failure for the screen
    });
  }

  const { isLoading } = stored;
  const renewWhileSeen = useEffectEvent(() => {
    if (!isLoading && document.visibilityState === 'visible') void renew(false);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is stored shows first, then what is new
  useEffect(() => {
    renewWhileSeen();
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener('focus', renewWhileSeen, { signal });
    window.addEventListener('tovalin-offline-authorization', renewWhileSeen, { signal });
    document.addEventListener('visibilitychange', renewWhileSeen, { signal });
    return () => listening.abort();
  }, [isLoading, isOffline]);

  // a download that is under way may have begun before the new target was there, so this one follows it
  const renewForNewTarget = useEffectEvent(() => renewal.mutate(true));
  useEffect(() => {
    if (refreshSignal > 0) renewForNewTarget();
  }, [refreshSignal]);

  const targets = (!isDenied(stored.error) && stored.data?.targets) || null;
  return {
    targets,
    isLoading: isLoading || (renewal.isPending && !targets),
    isOffline,
    isRenewing: renewal.isPending,
    failure: renewalFailure(renewal.error) || readingFailure(stored.error, targetPlural),
    renew: () => renew(true),
    retry() {
      renewal.reset();
      void stored.refetch();
      void renew(true);
    },
  };
}

export type ShownCatalogue = ReturnType<typeof useTargetsCatalogue>;

const isDenied = (failure: unknown) => failure !== null && failureText(failure).includes('DENIED');

const isRefused = (failure: unknown) =>
  isDenied(failure) || [401, 403].includes(normaliseError(failure).status ?? 0);

function renewalFailure(failure: unknown): string {
  if (!failure) return '';
  if (isRefused(failure)) return 'Acesso não autorizado. Reconecte-se e verifique sua sessão.';
  if (isNetworkFailure(failure)) return '';
  return 'Não foi possível validar a atualização. A cópia local foi preservada.';
}

function readingFailure(failure: unknown, targetPlural: string): string {
  if (!failure) return '';
  return isDenied(failure)
    ? `A autorização para consultar ${targetPlural} expirou ou foi revogada. Conecte-se e autentique-se novamente.`
    : 'Não foi possível ler os dados salvos neste aparelho. Os dados foram preservados.';
}
