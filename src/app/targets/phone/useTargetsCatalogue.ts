import { useIsMutating, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { isNetworkFailure } from '../../../client/networkFailure';
import { readMobileTargetsCatalog } from '../../../offline/targets/mobileTargetsCatalog';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { isDenied, isRefused, useCatalogueRenewal } from './useCatalogueRenewal';

/**
 * The phone's own copy of the targets. It is there at once, and renewed whenever the server can be reached. Whoever may
 * not see targets any more sees none, not even those of before.
 */
export function useTargetsCatalogue(targetPlural: string) {
  const { queryKey, renewal } = useCatalogueRenewal();
  const isOffline = useNetworkUnavailable();

  const stored = useQuery({
    queryKey,
    queryFn: () => readMobileTargetsCatalog(),
    retry: false,
    refetchOnWindowFocus: false,
    // the renewal reads it then, and asks nobody again who has refused the phone's screen lock
    refetchOnReconnect: false,
  });
  // also those that follow a change made elsewhere
  const isRenewing = useIsMutating({ mutationKey: queryKey }) > 0;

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

  const targets = (!isDenied(stored.error) && stored.data?.targets) || null;
  return {
    targets,
    isLoading: isLoading || (isRenewing && !targets),
    isOffline,
    isRenewing,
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
