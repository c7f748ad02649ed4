import { useIsMutating, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { isNetworkFailure } from '../../../client/networkFailure';
import { readMobileTargetsCatalog } from '../../../offline/targets/mobileTargetsCatalog';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { isDenied, isRefused, useCatalogueRenewal } from './useCatalogueRenewal';

/**
 * Loads the phone's copy of the targets, and updates it when the server can be reached. Users who lose the permission
 * no longer see it.
 */
export function useTargetsCatalogue(targetPlural: string) {
  const { queryKey, renewal } = useCatalogueRenewal();
  const isOffline = useNetworkUnavailable();

  const stored = useQuery({
    queryKey,
    queryFn: () => readMobileTargetsCatalog(),
    retry: false,
    refetchOnWindowFocus: false,
    // the update reads the copy anyway, without asking for the screen lock again
    refetchOnReconnect: false,
  });
  // includes updates that follow a change on another page
  const isRenewing = useIsMutating({ mutationKey: queryKey }) > 0;

  async function renew(isForced: boolean) {
    if (renewal.isPending || offlineNetworkUnavailable()) return;
    await renewal.mutateAsync(isForced).catch(() => {
      // ignored, as the page shows the error from `renewal`
    });
  }

  const { isLoading } = stored;
  const renewWhileSeen = useEffectEvent(() => {
    if (!isLoading && document.visibilityState === 'visible') void renew(false);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again once the stored copy is loaded, and when the connection changes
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
