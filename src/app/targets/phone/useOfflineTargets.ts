import { useIsMutating, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { isNetworkFailure } from '../../../client/networkFailure';
import { readMobileTargetsCatalog } from '../../../offline/targets/mobileTargetsCatalog';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { isAccessDenied, isOfflineAccessDenied, useOfflineTargetsUpdate } from './useOfflineTargetsUpdate';

/**
 * Loads the phone's copy of the targets, and updates it when the server can be reached. Users who lose the permission
 * no longer see it.
 */
export function useOfflineTargets(targetPlural: string) {
  const { queryKey, updateMutation } = useOfflineTargetsUpdate();
  const isOffline = useNetworkUnavailable();

  const stored = useQuery({
    queryKey,
    queryFn: () => readMobileTargetsCatalog(),
    retry: false,
    refetchOnWindowFocus: false,
    // the update after a reconnection also reads the copy, without asking for the screen lock again
    refetchOnReconnect: false,
  });
  // also true during updates that follow a change on another page
  const isUpdating = useIsMutating({ mutationKey: queryKey }) > 0;

  async function runUpdate(isForced: boolean) {
    if (updateMutation.isPending || offlineNetworkUnavailable()) return;
    await updateMutation.mutateAsync(isForced).catch(() => {
      // ignored, as the page shows the error from `updateMutation`
    });
  }

  const { isLoading } = stored;
  const updateIfVisible = useEffectEvent(() => {
    if (!isLoading && document.visibilityState === 'visible') void runUpdate(false);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again once the stored copy is loaded, and when the connection changes
  useEffect(() => {
    updateIfVisible();
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener('focus', updateIfVisible, { signal });
    window.addEventListener('tovalin-offline-authorization', updateIfVisible, { signal });
    document.addEventListener('visibilitychange', updateIfVisible, { signal });
    return () => listening.abort();
  }, [isLoading, isOffline]);

  const targets = (!isOfflineAccessDenied(stored.error) && stored.data?.targets) || null;
  return {
    targets,
    isLoading: isLoading || (isUpdating && !targets),
    isOffline,
    isUpdating,
    failure:
      targetsUpdateErrorText(updateMutation.error) || offlineTargetsErrorText(stored.error, targetPlural),
    updateNow: () => runUpdate(true),
    retry() {
      updateMutation.reset();
      void stored.refetch();
      void runUpdate(true);
    },
  };
}

export type OfflineTargets = ReturnType<typeof useOfflineTargets>;

function targetsUpdateErrorText(failure: unknown): string {
  if (!failure) return '';
  if (isAccessDenied(failure)) return 'Acesso não autorizado. Reconecte-se e verifique sua sessão.';
  if (isNetworkFailure(failure)) return '';
  return 'Não foi possível validar a atualização. A cópia local foi preservada.';
}

function offlineTargetsErrorText(failure: unknown, targetPlural: string): string {
  if (!failure) return '';
  return isOfflineAccessDenied(failure)
    ? `A autorização para consultar ${targetPlural} expirou ou foi revogada. Conecte-se e autentique-se novamente.`
    : 'Não foi possível ler os dados salvos neste aparelho. Os dados foram preservados.';
}
